/*
 * Fills a firm with sample notebooks, pages and to-dos. `addDemoNotes` first creates the
 * notebooks, because the pages need their ids, and then has `write` send each page through
 * `addPage` and `savePage`. The to-dos that stand in the texts must exist before one of them is
 * given a day at the end.
 */
import { randomUUID } from 'node:crypto'
import { addDays, markdownToDoc, todayIso } from '@vandrel/shared'
import type { Session } from '../core/session'
import type { Demo } from '../core/subject'
import { addNotebook, colorAt, ownNotebook } from './notebooks'
import { addPage, mapNodes, pages, type StoredPage } from './pages'
import { savePage } from './savePage'
import { addTodo, todos } from './todos'

type Look = Pick<StoredPage, 'notebookId' | 'title'> & Partial<StoredPage>

/** Each further text is a later state of the page. */
function write(author: Session, look: Look, daysAgo: number, ...texts: string[]) {
  // `page` is replaced after each save, so that the next text is based on the version the last one
  // produced.
  let page = addPage(author, look)
  for (const text of texts) {
    // Markdown gives a check list line no to-do id. `itemOf` in the check list code skips lines
    // without one, so each gets a fresh id here.
    const content = mapNodes(markdownToDoc(text), (node) =>
      node.type === 'taskItem' ? { ...node, attrs: { ...node.attrs, todoId: randomUUID() } } : node,
    )
    page = savePage(author, page, { title: look.title, content }, page.version).page
  }
  // Follows the last save, so that no save can set the time anew. The extra hour keeps a page of
  // today in the past: 0 days gives one hour ago, 2 days give 49 hours.
  pages(author).patch(page.id, {
    updatedAt: new Date(Date.now() - (daysAgo * 24 + 1) * 3_600_000).toISOString(),
  })
}

export function addDemoNotes({ owner, admin, member }: Demo) {
  const sections = ['Küche Hofer', 'Praxis Lindner'].map((name, at) => ({
    id: randomUUID(),
    name,
    color: colorAt(at + 1),
  }))
  const sites = { notebookId: addNotebook(owner, 'Baustellen', { visibility: 'team', sections }).id }
  // Both carry the notebook's id as well as the section's; the page about the van takes `sites`
  // alone and so stands in no section.
  const [kitchen, surgery] = sections.map(({ id }) => ({ ...sites, sectionId: id }))
  const workshop = { notebookId: addNotebook(admin, 'Werkstatt', { visibility: 'team', color: 'teal' }).id }
  const own = { notebookId: ownNotebook(owner).id }

  write(
    member,
    { ...sites, title: 'Was in den Bus gehört', template: 'checklist' },
    19,
    '- [x] Akkuschrauber und zweiter Akku\n- [x] Abdeckvlies\n- [x] Wasserwaage, 180 cm',
  )
  write(
    member,
    { ...surgery!, title: 'Vor Ort in der Praxis', template: 'site', color: 'teal' },
    6,
    '## Erledigt heute\n\n- Anschlüsse für Strom und Netzwerk angezeichnet\n- Der Boden fällt zur Tür hin um 6 mm ab\n\n## To-dos\n\n- [ ] Ausgleichsfüße mitnehmen',
  )
  write(
    admin,
    { ...kitchen!, title: 'Anruf von Frau Hofer', template: 'phone' },
    2,
    '## Worum ging es?\n\nDie Griffe sollen schwarz statt Edelstahl sein. Der Herd kommt eine Woche später.',
  )
  const measures =
    '## Maße\n\n| Wand | Länge | Höhe |\n| --- | --- | --- |\n| Fensterwand | 412 cm | 251 cm |\n| Herdwand | 286 cm | 250 cm |'
  // Two texts, so the page is saved twice: first the measures alone, then the same table with a
  // remark above and the to-dos below.
  write(
    owner,
    { ...kitchen!, title: 'Aufmaß Küche Hofer', icon: '🛠️', cover: 'yellow', pinned: true },
    0,
    measures,
    `Die Ecke ist **nicht im Winkel**: auf zwei Meter fehlen 14 mm.\n\n${measures}\n\n## To-dos\n\n- [x] Steckdosen einmessen\n- [ ] Passleiste für die Ecke zuschneiden\n- [ ] Muster der Arbeitsplatte vorbeibringen`,
  )
  write(
    admin,
    { ...workshop, title: 'Maschinen und Wartung', icon: '⚠️' },
    12,
    'Formatkreissäge: Blatt alle sechs Wochen zum Schärfen.\n\nAbsauganlage: Filter im Frühjahr und im Herbst.',
  )
  write(
    owner,
    { ...own, title: 'Ideen für den Tag der offenen Tür', icon: '💡', color: 'violet' },
    9,
    '- Kinder bauen ein Vogelhaus\n- Vorher und nachher: die Treppe der Familie Aydin',
  )

  const inDays = (days: number) => addDays(todayIso(), days)
  // Found by its title, which must match the line in the kitchen page word for word; without a
  // match `[0]!` is undefined and reading `id` throws.
  todos(owner).patch(todos(owner).where('title', 'Muster der Arbeitsplatte vorbeibringen')[0]!.id, {
    dueDate: inDays(0),
  })
  addTodo(owner, { title: 'Anhänger beim TÜV anmelden', dueDate: inDays(-1) })
  addTodo(owner, { title: 'Stundenzettel einsammeln', dueDate: inDays(3), recurrence: 'weekly' })
}
