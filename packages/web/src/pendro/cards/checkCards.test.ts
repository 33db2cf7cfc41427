/*
 * Drives the risk card and the conflict check card through their decisions against prepared
 * answers. Both cards write to the server, so the cases look at what is sent, when nothing may be
 * sent, and what the card claims afterwards. For the risk card, the server's state can change
 * while the card stands there; the tests do this by replacing the entry for the same address in
 * `server`.
 */
import { describe, expect, it, vi } from 'vitest'
import { noteNews } from '@/api/changes'
import { lateAnswer } from '@/testing/lateAnswer'
import { mountCard } from '@/testing/mountCard'
import { SERVER_TROUBLE } from './sampleKit'
import { samples as conflict } from './samples/conflictCheck'
import { samples as risk } from './samples/risk'

describe('the risk card', () => {
  it.each([
    ['open', ['Warum?', 'Öffnen', 'Melden', 'Auflösen']],
    ['reported', ['Warum?', 'Öffnen', 'Auflösen']],
    ['resolved', ['Warum?', 'Öffnen']],
    ['nothingFound', ['Öffnen']],
  ] as const)('offers when %s: %j', async (name, buttons) => {
    const { wrapper } = await mountCard(risk[name])
    // Compares the whole list, so a button too many fails as well, and so does another order.
    expect(wrapper.findAll('button').map((button) => button.text())).toEqual(buttons)
  })

  it('explains its signs, and opens the document at the first page that one names', async () => {
    const { press, text, actions } = await mountCard(risk.open)
    expect(text()).toContain('Seite 4: „Bitte beachten Sie unsere neue IBAN“')
    expect(text()).not.toContain('der häufigste Trick')
    await press('Warum?')
    expect(text()).toContain('der häufigste Trick')
    await press('Öffnen')
    expect(actions.openCanvas).toHaveBeenCalledWith({ kind: 'document', documentId: 'invoice-2', page: 4 })
  })

  it('is reported, then resolved with a note, and still so when the conversation is opened again', async () => {
    const { wrapper, press, settle, text, requests, toasts, server } = await mountCard(risk.open)
    await press('Melden')
    expect(text()).toContain('Gemeldet – die Zahlung ist gesperrt.')

    // The prepared answers don't follow the actions by themselves. After the report, the state
    // that the server tells has to be set by hand.
    server['GET /api/risk/invoice-2'] = { level: 'medium', status: 'reported' }
    await press('Auflösen')
    // Blanks alone and 'ok' send nothing. ' Tel ' goes out as 'Tel', so three characters are
    // enough once the blanks around them are gone.
    for (const note of ['   ', 'ok', ' Tel ']) {
      await wrapper.get('input').setValue(note)
      await wrapper.get('form').trigger('submit')
      await settle()
    }
    // Looks at the server carry no body and drop out here. The report stays in, since even an
    // empty object counts as true.
    expect(requests.filter(({ body }) => body)).toEqual([
      { call: 'POST /api/risk/invoice-2/report', body: {} },
      { call: 'POST /api/risk/invoice-2/resolve', body: { note: 'Tel' } },
    ])
    expect(text()).toMatch(/Kleiner Hinweis.*Aufgelöst – von Euch geprüft und vermerkt\./)
    expect(toasts()).toEqual(['Gemeldet. Die Zahlung ist gesperrt.', 'Aufgelöst und vermerkt.'])

    await wrapper.setProps({ card: { ...risk.open.card, id: 'next' } })
    // Another id makes the card start over. There is no `settle` before this line, so the check
    // doesn't wait for the server.
    expect(text()).toContain('Vorsicht – vor Zahlung prüfen')
    server['GET /api/risk/invoice-2'] = { level: 'low', status: 'resolved' }
    await wrapper.setProps({ card: { ...risk.open.card, id: 'opened again' } })
    await settle()
    expect(text()).toContain('Aufgelöst – von Euch geprüft und vermerkt.')
  })

  it('frees no payment that a colleague has blocked while the card stood there', async () => {
    const { wrapper, press, settle, text, server, requests } = await mountCard(risk.open)
    // The colleague's block is on the server already, while the mounted card still shows the open
    // state and offers to resolve it.
    server['GET /api/risk/invoice-2'] = { level: 'high', status: 'reported' }
    await press('Auflösen')
    await wrapper.get('input').setValue('Sieht gut aus')
    const look = lateAnswer<Response>()
    // Holds back the next request, which is the look at the server that submitting the note sets
    // off. It must be in place before the submit.
    vi.mocked(fetch).mockReturnValueOnce(look.promise)
    await wrapper.get('form').trigger('submit')
    // The timers are faked before `noteNews`, so that the delayed look it brings about can be run
    // at once instead of being waited for.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    noteNews()
    vi.runAllTimers() // meanwhile, the card looks again by itself
    vi.useRealTimers()
    await settle()
    // Only now does the held look answer. The card has learnt of the block by its own look in
    // between, and must still not take that as leave to resolve.
    look.give(Response.json(server['GET /api/risk/invoice-2']))
    await settle()
    // The note itself is long enough, so it is the block found on the server that stops the
    // request.
    expect(requests.map(({ call }) => call)).not.toContain('POST /api/risk/invoice-2/resolve')
    expect(text()).toContain('Gemeldet – die Zahlung ist gesperrt.')
  })

  it('claims no block that the server has refused', async () => {
    const answers = { ...risk.open.answers, 'POST /api/risk/invoice-2/report': SERVER_TROUBLE }
    const { press, text, toasts } = await mountCard({ ...risk.open, answers })
    await press('Melden')
    expect(text()).not.toContain('gesperrt')
    // Also demands exactly one toast: the failure is told, but without a word of a block.
    expect(toasts()).toEqual([expect.not.stringContaining('gesperrt')])
  })
})

describe('the conflict check card', () => {
  it('names the hits, and of a hidden one only what was asked', async () => {
    const { wrapper } = await mountCard(conflict.toDecide)
    // The third hit lies in a case that the user may not see, so its line repeats the name asked
    // for and gives no case number or title.
    expect(wrapper.findAll('li').map((hit) => hit.text())).toEqual([
      'Widerstreitende Interessen: „Remstal Bau GmbH & Co. KG“ ist Mandant in Akte 112/24 · Remstal ./. Weber (2024, abgeschlossen).',
      'Ähnlicher Name: „Remstalbau“ ist Absender in der Ablage.',
      'Schon bekannt: „Jan Aydin“ – Treffer in einer Akte, die Du nicht siehst. Frag eine Anwältin oder einen Anwalt.',
    ])
  })

  it('is decided only with a reason, and then shows the decision', async () => {
    const { wrapper, press, button, requests, text } = await mountCard(conflict.toDecide)
    await press('Entscheiden')
    // Ten characters as typed, but nine without the blank at the end: the button stays disabled
    // because the trimmed length counts.
    await wrapper.get('#cc-conflict-conflict').setValue('Neun Zei. ')
    expect(button('Freigeben')?.element.disabled).toBe(true)
    await wrapper.get('textarea').setValue(' Andere Sache. ')
    await press('Freigeben')
    // The decision is the second request. The reason is sent without the blanks around it.
    expect(requests[1]?.body).toEqual({ decision: 'cleared', reason: 'Andere Sache.' })
    expect(text()).toContain('Mögliche Kollision · Freigegeben von Dr. Ines Roth')
  })

  it('loads again after a failure', async () => {
    const { server, press, text } = await mountCard(conflict.failed)
    expect(text()).toContain('Die Prüfung konnte ich gerade nicht laden.')
    // Puts a working answer under the address that failed before, so the retry succeeds in the
    // same mounted card.
    server['GET /api/kanzlei/kollision/trouble'] =
      conflict.forOthersToDecide.answers['GET /api/kanzlei/kollision/review']
    await press('Nochmal')
    // This text belongs to the borrowed answer, which shows that the retry has replaced the error
    // with a real check.
    expect(text()).toContain('Entscheiden dürfen nur Berufsträger.')
  })
})
