import type { Page } from '@playwright/test'
import type { Card } from '@vandrel/shared'
import type { AskStreamEvent } from '@vandrel/shared/wire/conversations'
import { NO_ANSWER, sampleResponse, type CardSample } from '../../packages/web/src/pendro/cards/sampleKit'

/** An answer that the local Pendro can't give, for want of a language model. */
export interface PlayedAnswer {
  text?: string
  cards?: Card[]
  /** Their cards follow `cards`, and what they load is answered from them. */
  samples?: CardSample[]
  /** What else the stream carries before its end. */
  events?: AskStreamEvent[]
}

/**
 * Answers the next question of the page. The question reaches the server all the same, so its conversation is a
 * real one; after a reload it shows the server's own answer.
 */
export async function playAnswer(
  page: Page,
  { text = '', cards = [], samples = [], events = [] }: PlayedAnswer,
) {
  const answers = Object.assign({}, ...samples.map((sample) => sample.answers))
  await page.route('**/api/**', (route) => {
    const response = sampleResponse(answers, route.request().method(), route.request().url())
    if (response === NO_ANSWER) return
    return response ? route.fulfill({ ...response, contentType: 'application/json' }) : route.fallback()
  })

  await page.route(
    '**/api/ask',
    async (route) => {
      const stream = await (await route.fetch()).text()
      const real = [...stream.matchAll(/^data: ?(.*)$/gm)].map(([, data = '']): AskStreamEvent =>
        JSON.parse(data),
      )
      const messageId = real.find((event) => event.type === 'done')?.messageId ?? 'played'
      const played: AskStreamEvent[] = [
        ...real.filter(({ type }) => type === 'start'),
        ...events,
        { type: 'done', messageId, text, cards: [...cards, ...samples.map(({ card }) => card)] },
      ]
      const body = played.map((event) => `data: ${JSON.stringify(event)}\n\n`).join('')
      await route.fulfill({ contentType: 'text/event-stream', body })
    },
    { times: 1 },
  )
}
