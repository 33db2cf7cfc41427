/** Actions, profiles, packs and pickers ask with such a lead; no person has typed these. */
const INTERNAL_PROMPT = /^(aktion|profil|pack|pick):/i
const TITLE_WORDS = 6

/** The action that would ask this question again; null for a question that nobody typed. */
export function actionFromQuestion(question: string | null | undefined) {
  const prompt = question?.trim() ?? ''
  if (!prompt || INTERNAL_PROMPT.test(prompt)) return null
  const words = prompt
    .replace(/[?!.]+$/, '')
    .trim()
    .split(/\s+/)
  return { prompt, title: words.slice(0, TITLE_WORDS).join(' ') }
}
