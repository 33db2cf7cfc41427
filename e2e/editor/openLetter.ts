import type { APIRequestContext, Page } from '@playwright/test'
import { docPlainText, makeText, paragraph } from '@vandrel/shared'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { shareWithGuest } from '../testing/shareWithGuest'

/** A letter on the server, with a paragraph for each line. */
export async function addLetter(api: APIRequestContext, ...lines: string[]) {
  const content = { type: 'doc', content: lines.map((line) => paragraph(makeText(line))) }
  const data = { title: 'Brief an Hofer', kind: 'letter', content, meta: {}, version: 0 }
  const { id }: EditorDoc = await (await api.post('/api/editor-docs', { data })).json()
  return {
    id,
    path: `/dokumente/${id}`,
    savedText: async () => docPlainText((await (await api.get(`/api/editor-docs/${id}`)).json()).content),
  }
}

/** Files a letter where the firm's guest may look: drafts are none of their business. */
export async function fileForGuest(api: APIRequestContext, { id }: { id: string }) {
  await shareWithGuest(api, 'Korrespondenz')
  await api.post(`/api/editor-docs/${id}/export`, { data: { format: 'pdf' } })
}

export function letterOn(page: Page) {
  const text = page.getByRole('textbox', { name: 'Inhalt des Dokuments' })
  return {
    text,
    /** Types at the end of the paragraph that holds `words`. */
    async writeBehind(words: string, addition: string) {
      await text.getByText(words).click()
      await page.keyboard.press('End')
      await page.keyboard.type(addition)
    },
  }
}
