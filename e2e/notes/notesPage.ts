/*
 * Gathers the locators and the few moves that the scenes for the notes share, so that a changed
 * label is mended in one place.
 */
import type { Page } from '@playwright/test'

/** The parts of the notes that their scenes look at. */
export function notesOn(page: Page) {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const books = page.getByRole('complementary', { name: 'Notizbücher' })
  const text = page.getByRole('textbox', { name: 'Inhalt der Notiz' })
  const cards = page.getByRole('region', { name: 'Seiten', exact: true }).getByRole('listitem')
  return {
    button,
    books,
    text,
    cards,
    // Matches a part of the label, unlike "button", which wants all of it.
    book: (name: string) => books.getByRole('button', { name }),
    titles: cards.getByRole('button'),
    title: page.getByRole('textbox', { name: 'Titel der Seite' }),
    saved: page.getByText('Gespeichert ·'),
    waiting: page.getByText('Offline – liegt sicher auf dem Gerät'),
    back: () => button('Zurück zur Übersicht').click(),
    // Returns the new page's id, taken from the last part of the address once the text field is
    // there.
    async newPage(template = 'Leere Seite') {
      await button('Neue Seite').first().click()
      await button(template).click()
      await text.waitFor()
      return new URL(page.url()).pathname.split('/').at(-1)!
    },
  }
}
