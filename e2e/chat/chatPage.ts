import type { Page } from '@playwright/test'

/** The parts of the chat that its scenes look at. */
export function chatOn(page: Page) {
  const field = page.getByRole('textbox', { name: 'Frag oder sag etwas …' })
  const answers = page.locator('article[aria-busy]')
  return {
    field,
    answers,
    answer: answers.last(),
    questions: page.getByRole('article', { name: /^Du:/ }),
    async ask(question: string) {
      await field.fill(question)
      await page.getByRole('button', { name: 'Senden', exact: true }).click()
    },
  }
}
