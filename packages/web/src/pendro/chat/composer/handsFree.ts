/** What ends the hands-free mode, as `normalizeSpoken` writes it. */
export const HANDS_FREE_STOP_PHRASES: readonly string[] = [
  'stopp',
  'stop',
  'halt',
  'ende',
  'schluss',
  'aufhören',
  'aufhoeren',
  'fertig',
  'aus',
  'danke das wars',
  'das wars',
  'das war es',
  'freisprechen aus',
  'freisprechen beenden',
  'freihand aus',
  'mikrofon aus',
  'hör auf',
  'hoer auf',
  'stopp bitte',
  'bitte stopp',
]

const STOP_WORDS = ['stopp', 'stop', 'halt']
const FILLER_WORDS = ['okay', 'ok', 'bitte', 'jetzt']
const MOST_COMMAND_WORDS = 3

export const normalizeSpoken = (text: string) =>
  text
    .toLowerCase()
    .replace(/[’'`´]/g, '')
    .replace(/[.,!?;:…„“"»«()\s-]+/g, ' ')
    .trim()

/** A known phrase, or a short command such as "Okay, stopp jetzt". A question that only holds such a word is none. */
export function isStopPhrase(transcript: string): boolean {
  const spoken = normalizeSpoken(transcript)
  if (HANDS_FREE_STOP_PHRASES.includes(spoken)) return true
  const words = spoken.split(' ')
  const meant = words.filter((word) => !FILLER_WORDS.includes(word))
  return (
    words.length <= MOST_COMMAND_WORDS && meant.length > 0 && meant.every((word) => STOP_WORDS.includes(word))
  )
}
