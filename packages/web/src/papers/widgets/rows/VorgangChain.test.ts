/*
 * Checks `documentChain` as a plain function, then mounts VorgangChain with a `decide` that the
 * test can make fail. The table joins the states of the five steps into one string, in the order
 * offer, order, delivery note, bill, payment.
 */
import type { DocumentLink } from '@vandrel/shared/wire/documents'
import type { DeadlineStatus } from '@vandrel/shared/wire/tasks'
import { flushPromises, mount, RouterLinkStub } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { useToast } from '@/stores/toasts'
import { documentChain } from './documentChain'
import VorgangChain from './VorgangChain.vue'

const doc = (docType: string, id = docType) => ({ id, title: id, docType })
/**
 * The id falls back to the type, so two links of one type lead to the same document unless an id
 * is given.
 */
const link = (docType: string, status: DocumentLink['status'] = 'confirmed', id = docType): DocumentLink => ({
  id: `link-${id}`,
  status,
  label: 'Gehört zu',
  other: doc(docType, id),
  confidence: 0.82,
  reason: null,
})

it.each<[string, string, DocumentLink[], DeadlineStatus, string, boolean]>([
  [
    'a paid invoice with its order',
    'rechnung',
    [link('bestellung')],
    'done',
    'missing linked missing current linked',
    true,
  ],
  [
    'an open reminder',
    'mahnung',
    [link('angebot', 'rejected')],
    'open',
    'missing missing missing current missing',
    true,
  ],
  [
    'a contract with an offer',
    'vertrag',
    [link('angebot')],
    'open',
    'linked missing missing missing missing',
    true,
  ],
  [
    'a paid contract',
    'vertrag',
    [link('angebot', 'proposed')],
    'done',
    'missing missing missing missing linked',
    false,
  ],
])('places %s', (_case, docType, links, status, states, hasChain) => {
  // A 'vertrag' is in no step, so none becomes current. The paid one has a linked payment but no
  // chain: the payment step holds no documents, and a link that is only proposed does not count.
  const chain = documentChain(doc(docType), links, [{ kind: 'payment', status }])
  expect([chain.steps.map(({ state }) => state).join(' '), chain.hasChain]).toEqual([states, hasChain])
})

it('knows by its mark that a bill is paid which had no day to pay by', () => {
  // No deadlines are passed, so the tag alone has to settle the payment step.
  const { steps } = documentChain({ ...doc('rechnung'), tags: ['Holz', 'bezahlt'] }, [])
  expect(steps.at(-1)?.state).toBe('linked')
})

it('counts a document once, and sets links aside that no step leads to', () => {
  const links = [
    link('lieferschein'),
    link('lieferschein'),
    link('lieferschein', 'confirmed', 'second'),
    link('gutschrift'),
    link('vertrag'),
  ]
  const { steps, others } = documentChain(doc('rechnung'), links)
  expect(steps[2]?.docs.map(({ id }) => id)).toEqual(['lieferschein', 'second'])
  // Only the first document of a step takes its links out of `others`: both links to
  // 'lieferschein' go, 'second' stays. 'gutschrift' belongs to the step of the bill, but that one
  // is current and holds just the bill itself.
  expect(others).toEqual(links.slice(2))
})

it('decides one proposal at a time, and frees the buttons after a failure', async () => {
  let refuse = (_error: Error) => {}
  const decide = vi.fn(() => new Promise((_resolve, reject) => (refuse = reject)))
  const chain = mount(VorgangChain, {
    props: {
      doc: doc('vertrag'),
      links: [link('angebot', 'proposed'), link('rechnung', 'proposed')],
      decide,
    },
    global: { stubs: { RouterLink: RouterLinkStub } },
  })
  for (const button of chain.findAll('button')) await button.trigger('click')
  // The first decision is still pending while the other buttons are clicked, so none of them may
  // reach `decide`.
  expect(decide.mock.calls).toEqual([['link-angebot', 'confirm']])

  refuse(new ApiError(403, 'forbidden', 'Nicht erlaubt.'))
  await flushPromises()
  expect(useToast().toasts).toMatchObject([{ text: 'Nicht erlaubt.' }])
  expect(chain.findAll('button:disabled')).toEqual([])
})
