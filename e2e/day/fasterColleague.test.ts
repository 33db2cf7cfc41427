/*
 * Plays scenes in which two people have the same thing before them and the colleague decides
 * first. Each entry of `SCENES` opens a screen for the owner and hands back the colleague's action
 * without running it. The loop at the end makes a test of each entry: it waits for the button,
 * runs the action, presses the button that is now out of date and checks what the screen says. The
 * colleague and the member act through the API, so the owner's page is the one page involved.
 */
import type { APIRequestContext, Locator, Page } from '@playwright/test'
import type { Absence } from '@vandrel/shared/wire/absences'
import type { CaseDetail, CaseRecord } from '@vandrel/shared/wire/cases'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import type { InboundMail } from '@vandrel/shared/wire/inboundMail'
import type { Task } from '@vandrel/shared/wire/tasks'
import { openSection } from '../construction/sitePage'
import { expect, test } from '../testing/fixtures'
import { nowRow, showAll } from '../today/todayPage'

interface People {
  /**
   * Belongs to the owner, who is the slower one in these scenes. It is not signed in until `goTo`
   * is called.
   */
  page: Page
  /** Opens an address for the slower one. */
  goTo: (path: string) => Promise<unknown>
  colleague: Caller
  member: Caller
}

/**
 * The three parts run in this order: `open`, then the action it gave back, then a press on
 * `button`, then `shows`. `open` must therefore leave the button on the screen and must not carry
 * out the colleague's action itself.
 */
interface Scene {
  /** Opens what both look at, and gives what the colleague does with it. */
  open(people: People): Promise<() => Promise<unknown>>
  /** What the slower one still sees, and presses. */
  button(page: Page): Locator
  /** What they see then, without doing anything more. */
  shows(page: Page): Promise<unknown>
}

/**
 * Taken from the function, so that the type follows when a method is added there.
 */
type Caller = ReturnType<typeof callerOf>

/** Calls that must succeed. */
function callerOf(api: APIRequestContext) {
  // Scenes write their paths without `/api`, which is put in front here. A refused call fails the
  // test on the spot, instead of surfacing later as a text that does not appear.
  const call = async <Answer>(method: string, path: string, data?: object): Promise<Answer> => {
    const answer = await api.fetch(`/api${path}`, { method, data })
    await expect(answer).toBeOK()
    // A 204 answer has no body, and parsing it as JSON would throw.
    return answer.status() === 204 ? (undefined as Answer) : answer.json()
  }
  return {
    get: <Answer>(path: string) => call<Answer>('GET', path),
    // Without data an empty object is sent, so a post has a JSON body even when there is nothing
    // to say.
    post: <Answer>(path: string, data: object = {}) => call<Answer>('POST', path, data),
    remove: (path: string) => call('DELETE', path),
  }
}

/**
 * The keys become part of the test titles, so they have to differ and to read well after "a
 * colleague was faster with".
 */
const SCENES: Record<string, Scene> = {
  'a held mail': {
    async open({ colleague, goTo }) {
      await goTo('/einstellungen/mail-eingang')
      const mails = await colleague.get<InboundMail[]>('/mail/inbound')
      // The held mail is looked up when the action runs. If none is held, the scene fails there
      // with a type error.
      return () => colleague.post(`/mail/inbound/${mails.find(({ status }) => status === 'held')!.id}/reject`)
    },
    button: (page) => page.getByRole('button', { name: 'Annehmen und merken' }),
    async shows(page) {
      await expect(page.getByText('Über diese Mail ist schon entschieden.')).toBeVisible()
      await expect(page.getByRole('region', { name: 'Rückfragen' })).toHaveCount(0)
    },
  },

  'an approval': {
    async open({ page, colleague, member, goTo }) {
      // The member asks, so that both the owner and the colleague can decide. The id from the
      // answer ties the rejection to this very request.
      const { id } = await member.post<Task>('/tasks/request-approval', { title: 'Neue Hobelmesser' })
      await goTo('/heute')
      await showAll(page)
      return () => colleague.post(`/tasks/${id}/action`, { actionId: 'reject' })
    },
    button: (page) => nowRow(page, 'Neue Hobelmesser').getByRole('button', { name: 'Freigeben' }),
    async shows(page) {
      await expect(page.getByText('Das hat schon jemand abgelehnt.')).toBeVisible()
      await expect(nowRow(page, 'Neue Hobelmesser')).toHaveCount(0)
    },
  },

  'a leave request': {
    async open({ page, colleague, member, goTo }) {
      // A run in 2026 would enter 11 to 13 July 2028 and open the calendar with 10 July, the day
      // before, in its address.
      const year = new Date().getFullYear() + 2 // nothing else is entered then
      const days = { start: `${year}-07-11`, end: `${year}-07-13` }
      const { absence } = await member.post<{ absence: Absence }>('/absences', { kind: 'vacation', ...days })
      await goTo(`/kalender?ansicht=team&ab=${year}-07-10`)
      // Opens the request with the keyboard; the button to be pressed later stands in the dialog
      // that this brings up.
      await page.getByRole('button', { name: /^Jonas Brand: Urlaub, beantragt/ }).press('Enter')
      return () => colleague.post(`/absences/${absence.id}/decide`, { approve: false })
    },
    button: (page) => page.getByRole('button', { name: 'Freigeben' }),
    async shows(page) {
      const detail = page.getByRole('dialog', { name: 'Jonas Brand · Urlaub' })
      await expect(page.getByText('Dieser Antrag ist nicht mehr offen.')).toBeVisible()
      await expect(detail).toContainText('Abgelehnt von')
      // The dialog stays open and shows the outcome, but no longer offers the decision.
      await expect(detail.getByRole('button', { name: 'Freigeben' })).toHaveCount(0)
    },
  },

  'a trashed paper in a selection': {
    async open({ page, colleague, goTo }) {
      await goTo('/ablage')
      const boxes = page.getByRole('checkbox', { name: / auswählen$/ })
      // The scene counts on the API's list and the screen beginning with the same papers: the one
      // trashed below, `items[0]`, must be among the two ticked here. One then moves and one stays
      // behind.
      const { items } = await colleague.get<{ items: { id: string }[] }>('/documents?limit=2')
      await boxes.nth(0).click()
      await boxes.nth(1).click()
      return () => colleague.post('/documents/trash-many', { ids: [items[0]!.id], confirm: true })
    },
    button: (page) => page.getByRole('toolbar').getByRole('button', { name: 'Verschieben' }),
    // The pressed button brings up a dialog here, so a folder has to be picked before the result
    // can show.
    async shows(page) {
      await page
        .getByRole('dialog', { name: / verschieben nach/ })
        .getByText('Verträge')
        .click()
      // The title of the paper left behind is left open in the pattern, since the scene takes
      // whatever stands first in the list.
      const told = /In „Verträge“ verschoben.* 1 Dokument blieb liegen: „.+“ – /
      await expect(page.getByText(told)).toBeVisible()
    },
  },

  'a task': {
    async open({ colleague, goTo }) {
      const projects = await colleague.get<CaseRecord[]>('/cases')
      const { id } = projects.find(({ name }) => name === 'Küche Hofer')!
      await goTo(`/projekte/${id}?tab=aufgaben`)
      // The first task of the project is the one confirmed, so the button on the screen has to
      // belong to it. The closing "Nichts offen" also needs it to be the last open one.
      const { tasks } = await colleague.get<CaseDetail>(`/cases/${id}`)
      return () => colleague.post(`/tasks/${tasks![0]!.id}/action`, { actionId: 'confirm' })
    },
    button: (page) => page.getByRole('button', { name: 'Passt so' }),
    async shows(page) {
      await expect(page.getByText('Das hat schon jemand erledigt.')).toBeVisible()
      await expect(page.getByText('Nichts offen')).toBeVisible()
    },
  },

  'a missing value': {
    async open({ page, colleague, goTo }) {
      const { items } = await colleague.get<{ items: { id: string }[] }>('/documents?q=77120')
      await goTo(`/dokument/${items[0]!.id}`)
      // The two enter different values, 200 here and 100 by the colleague. The end shows which one
      // counts: 100 stands, and the typed 200 has not replaced it.
      await page.getByRole('textbox', { name: 'Kostenstelle' }).fill('200')
      const answer = { need: 'datev', values: { cost_center: '100' } }
      return () => colleague.post(`/documents/${items[0]!.id}/needs`, answer)
    },
    button: (page) => page.getByRole('button', { name: 'Eintragen' }),
    async shows(page) {
      await expect(page.getByText('„Kostenstelle“ ist inzwischen schon eingetragen.')).toBeVisible()
      await expect(page.getByRole('button', { name: 'Kostenstelle 100' })).toBeVisible()
      await expect(page.getByRole('button', { name: 'Eintragen' })).toHaveCount(0)
    },
  },

  'a project’s offer': {
    async open({ page, colleague, goTo }) {
      const docs = await colleague.get<EditorDoc[]>('/editor-docs')
      const { id: orderId } = docs.find(({ title }) => title.startsWith('Auftrag Innenausbau'))!
      const { kind, caseId, meta, content } = await colleague.get<EditorDoc>(`/editor-docs/${orderId}`)
      // A copy of the order under another title gives the project a second one to choose from. Its
      // id is kept for the removal.
      const second = await colleague.post<EditorDoc>('/editor-docs', {
        ...{ kind, caseId, meta, content },
        title: 'Auftrag Nachtrag Tresen',
      })
      await goTo(`/projekte/${caseId}?tab=bau`)
      const billing = await openSection(page, 'Aufmaß & Abrechnung', 'Aufmaß und Abrechnung')
      // The owner picks the copy, which is exactly the one the colleague deletes.
      await billing.getByLabel('Grundlage').click()
      await page.getByRole('option', { name: /Nachtrag Tresen/ }).click()
      return () => colleague.remove(`/editor-docs/${second.id}`)
    },
    button: (page) => page.getByRole('button', { name: 'Abschlag nach Aufmaß' }),
    // The one that is left needs no choice.
    shows: (page) => expect(page.getByLabel('Grundlage')).toHaveCount(0),
  },
}

for (const [request, { open, button, shows }] of Object.entries(SCENES)) {
  test(`a colleague was faster with ${request}, and the screen shows the new state`, async ({
    page,
    signIn,
    apiAs,
  }) => {
    const settle = await open({
      page,
      // Signing in and opening the address are one step, so a scene can prepare things through the
      // API before the owner's page loads.
      goTo: (path) => signIn('owner', path),
      colleague: callerOf(await apiAs('admin')),
      member: callerOf(await apiAs('member')),
    })
    // Proves that the old state was on the screen before the colleague acts. Without this the page
    // might load late, show the new state at once and test nothing.
    await expect(button(page)).toBeVisible()
    await settle()
    // The page is not reloaded first. The press meets a server that has moved on, and the button
    // must still be there for it.
    await button(page).click()
    await shows(page)
  })
}
