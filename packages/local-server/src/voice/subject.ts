import type { ServerVoiceList, VoiceStatus } from '@vandrel/shared/wire/voice'
import type { Subject } from '../core/subject'
import { notHere } from '../http/refusal'

/** This server neither hears nor speaks, and says so: the client then uses what the device has. */
export default {
  routes(api) {
    api.get('/voice/status', (c) =>
      c.json({ transcribe: { server: false }, tts: { server: false } } satisfies VoiceStatus),
    )
    api.get('/tts/voices', (c) => c.json({ voices: [] } satisfies ServerVoiceList))
    api.post('/transcribe', () => {
      throw notHere('Dieser Server kann keine Sprache erkennen.')
    })
    api.post('/tts', () => {
      throw notHere('Dieser Server hat keine Stimme.')
    })
  },
  guestsMayWrite: ['/transcribe', '/tts'],
} satisfies Subject
