/*
 * Mounts the filing summary with one fixed result and checks the lines it lists in both sizes, and
 * where an answer typed into it leads. `shown` does the mounting for both tests and hands out the
 * router, so that the second can read the route reached.
 */
import type { FilingSummary } from '@vandrel/shared/wire/filingSummary'
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import OrganizedSummary from './OrganizedSummary.vue'

/**
 * Six fields are more than the small form shows, and `allowText` without options leaves a free
 * answer as the only one.
 */
const summary: FilingSummary = {
  text: 'Ich habe die Rechnung abgelegt.',
  folder: {
    id: 'f',
    name: 'Rechnungen',
    icon: null,
    color: 'gray',
    kind: 'folder',
    path: [],
    by: 'learned',
    reason: '',
  },
  fields: [...'ABCDEF'].map((key) => ({ key, label: key, text: 'x', page: null })),
  tags: { added: [] },
  links: [{ documentId: '2', label: 'Lieferschein', title: '40871', status: 'proposed' }],
  deadlines: [{ id: 'd', kind: 'new_kind', title: 'Rückruf', dueDate: '2026-03-20' }],
  missing: [],
  question: { text: 'Welches Projekt?', options: [], allowText: true },
}

function shown(compact: boolean) {
  // Links and pushes by name fail for a name the router doesn't know, so each gets an empty page.
  const paths = { chat: '/chat', ablage: '/ablage', dokument: '/dokument/:id', start: '/' }
  const routes = Object.entries(paths).map(([name, path]) => ({
    name,
    path,
    component: { render: () => null },
  }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  const card = mount(OrganizedSummary, {
    props: { summary, docId: '1', compact },
    global: { plugins: [router] },
  })
  return { card, router, lines: card.findAll('li').map((line) => line.text().replace(/\s+/g, ' ')) }
}

// The small form keeps the folder line and four of the six fields, hence "+2"; link and deadline
// are dropped.
it('tells what was done, and less of it in the small form', () => {
  const filed = 'In Rechnungen abgelegt – wie Du es sonst machst'
  expect(shown(false).lines).toEqual([
    filed,
    'A x · B x · C x · D x · E x · F x',
    'Lieferschein: 40871 (Vorschlag)',
    'Frist: Rückruf – bis 20.03.2026',
  ])
  expect(shown(true).lines).toEqual([filed, 'A x · B x · C x · D x · +2'])
})

// The blanks around the answer are trimmed, and the 1 after `pick:` is the `docId`.
it('takes an own answer to the chat, with the document it is about', async () => {
  const { card, router } = shown(false)
  await card.get('input').setValue(' Küche Hofer ')
  await card.get('form').trigger('submit')
  await flushPromises()
  expect(router.currentRoute.value).toMatchObject({ name: 'chat', query: { q: 'pick:1 Küche Hofer' } })
})
