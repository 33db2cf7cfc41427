import type { Context } from 'hono'

/** Well below the 45 seconds after which a client takes a silent stream for broken. */
const HEARTBEAT_MS = 15_000

/**
 * Answers with server-sent events. `open` gets the function that sends one, and one that ends the stream some time
 * later. It gives back what releases its source when the stream has ended or the client has gone.
 */
export function eventStream(
  c: Context,
  open: (send: (event: object) => void, end: () => void) => () => void,
): Response {
  const encoder = new TextEncoder()
  let release = () => {}
  const body = new ReadableStream<Uint8Array>({
    start(stream) {
      const write = (text: string) => stream.enqueue(encoder.encode(text))
      const heartbeat = setInterval(() => write(': \n\n'), HEARTBEAT_MS)
      const close = open(
        (event) => write(`data: ${JSON.stringify(event)}\n\n`),
        () => {
          release()
          stream.close()
        },
      )
      release = () => {
        clearInterval(heartbeat)
        close()
      }
    },
    cancel: () => release(),
  })
  return c.body(body, 200, {
    'Content-Type': 'text/event-stream; charset=utf-8',
    'Cache-Control': 'no-cache, no-transform',
    'X-Accel-Buffering': 'no',
  })
}
