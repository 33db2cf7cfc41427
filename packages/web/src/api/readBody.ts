/** The answer as parsed JSON, else as the text it is; `null` when it is empty. */
export async function readBody(response: Response): Promise<unknown> {
  return parseBody(await response.text())
}

export function parseBody(text: string): unknown {
  if (text === '') return null
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
