/*
 * Answers /health from a constant, as an open route, and reports no AI provider and every AI
 * ability as off.
 */
import type { HealthInfo } from '@vandrel/shared/wire/session'
import type { Subject } from '../core/subject'

const HEALTH: HealthInfo = {
  version: '0.1.0',
  ai: {
    provider: 'none',
    configured: false,
    can: { chat: false, json: false, vision: false, embed: false, transcribe: false, ocr: false },
  },
}

export default {
  openRoutes(api) {
    api.get('/health', (c) => c.json(HEALTH))
  },
} satisfies Subject
