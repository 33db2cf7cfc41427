/*
 * Mounts confirmation cards from the samples and checks what their buttons hand to confirm:
 * 'message', the card, the answer, and a fourth argument only where items or inputs go along with
 * a yes. Leaving a changed field posts the change and brings a new plan, which the card then
 * shows. Much of the rest is about timing: edits made while a plan is on its way, plans that are
 * refused, lost or late, and cards that are mounted again. Answers come from the server map or
 * from a mocked fetch, so each test decides what arrives and when.
 */
import { describe, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { mountCard } from '@/testing/mountCard'
import { Refusal } from './sampleKit'
import { samples } from './samples/confirm'

const REPLAN = 'POST /api/ask/run-1/replan'

/**
 * input looks the field up on each call, so it finds the current element even after the card was
 * drawn anew. leave blurs the field, which is what asks for a new plan, and waits until the answer
 * has been worked in.
 */
async function mountWithInputs() {
  const card = await mountCard(samples.withInputs)
  const input = (index: number) => card.wrapper.findAll('input')[index]!
  async function leave(index: number) {
    await input(index).trigger('blur')
    await card.settle()
  }
  return { ...card, input, leave }
}

describe('the confirmation card', () => {
  it('sends a plain yes with three arguments, and a no without what was chosen', async () => {
    const plain = await mountCard(samples.pending)
    await plain.press('Ja, mach das')
    // Compares the whole call, so a fourth argument would fail here.
    expect(vi.mocked(plain.actions.confirm).mock.calls).toEqual([['message', samples.pending.card, true]])

    const withItems = await mountCard(samples.withItems)
    // Two items are chosen from the start, and still the no must go out without them.
    await withItems.press('Nein')
    expect(vi.mocked(withItems.actions.confirm).mock.calls).toEqual([
      ['message', samples.withItems.card, false],
    ])
  })

  it('sends the chosen items, and nothing while none is chosen', async () => {
    const { wrapper, actions, press, button, text } = await mountCard(samples.withItems)
    const boxes = wrapper.findAll('input')
    expect(text()).toContain('2 von 3 gewählt')

    await boxes[0]!.setValue(false)
    // The clone is equal but a new object, as when the same card arrives again. Wood and glue were
    // chosen at first; with wood unticked, glue alone must survive the new prop.
    await wrapper.setProps({ card: structuredClone(samples.withItems.card) })
    await press('1 übernehmen')
    expect(actions.confirm).toHaveBeenLastCalledWith('message', expect.anything(), true, { items: ['glue'] })

    await boxes[1]!.setValue(false)
    expect(button('0 übernehmen')?.element.disabled).toBe(true)
    await press('Alle wählen')
    await press('Alle übernehmen')
    // All three come in the order of the list, not in the order in which they were ticked.
    expect(vi.mocked(actions.confirm).mock.lastCall?.[3]).toEqual({ items: ['wood', 'glue', 'saw'] })
  })

  it('keeps the choice of items after a look at another screen', async () => {
    const { wrapper } = await mountCard(samples.withItems)
    await wrapper.findAll('input')[0]!.setValue(false)
    wrapper.unmount()

    const { text, press, actions } = await mountCard(samples.withItems)
    // The earlier choice may come back only after the first drawing, hence the wait. Without it
    // the press could meet the sample's own choice of two.
    await vi.waitUntil(() => text().includes('1 von 3 gewählt'))
    await press('1 übernehmen')
    expect(actions.confirm).toHaveBeenLastCalledWith('message', expect.anything(), true, { items: ['glue'] })
  })

  it('shows and sends only the first ten items', async () => {
    // None of these items says whether it is chosen, and all that are shown count as chosen. The
    // total is taken after the cut, so the card says 10 of 10 and not 10 of 14.
    const items = Array.from({ length: 14 }, (_, index) => ({ id: `${index}`, label: `Posten ${index}` }))
    const { actions, press, text } = await mountCard({ card: { ...samples.pending.card, items } })
    expect(text()).toContain('10 von 10 gewählt')
    await press('Alle übernehmen')
    expect(vi.mocked(actions.confirm).mock.lastCall?.[3]?.items).toHaveLength(10)
  })

  it('plans anew with what was changed, and decides on the new plan under the old id', async () => {
    const { input, leave, requests, text, press, actions } = await mountWithInputs()
    // A blur without a change asks for no plan.
    await leave(0)
    expect(requests).toEqual([])

    await input(0).setValue('Mahnung')
    await leave(0)
    // Only the changed field is sent, together with the step it belongs to.
    expect(requests).toEqual([{ call: REPLAN, body: { stepId: 'step-1', inputs: { subject: 'Mahnung' } } }])
    expect(text()).toContain('Mahnung an Familie Hofer')
    expect(text()).toContain('Neu geplant – passt es so?')

    // This field is filled but not left, so no plan covers it yet. The yes carries the fee along,
    // while the subject is left out because the new plan already holds it.
    await input(2).setValue('5,00')
    await press('Ja, mach das')
    expect(actions.confirm).toHaveBeenCalledWith(
      'message',
      expect.objectContaining({ id: 'reminder', title: 'Mahnung an Familie Hofer' }),
      true,
      { inputs: { fee: '5,00' } },
    )
  })

  // The flag says whether the first mount had already asked for a plan before it went away. Either
  // way the second mount brings back the typed word, and its first yes only fetches the plan.
  it.each([
    ['typed', false],
    ['planned', true],
  ])('plans anew with what was %s earlier before it takes a yes', async (_, isPlanned) => {
    const { input, leave, wrapper } = await mountWithInputs()
    await input(0).setValue('Mahnung')
    if (isPlanned) await leave(0)
    wrapper.unmount()

    // Each mount records its own requests, so the single one expected below comes from the press
    // and not from the first card.
    const { input: again, press, requests, actions, text } = await mountWithInputs()
    await vi.waitUntil(() => again(0).element.value === 'Mahnung')
    await press('Ja, mach das')
    expect(requests.map(({ call }) => call)).toEqual([REPLAN])
    expect(text()).toContain('Mahnung an Familie Hofer')
    expect(actions.confirm).not.toHaveBeenCalled()
  })

  it('takes no step while a day in it can not be read', async () => {
    const inputs = [{ key: 'due', label: 'Fällig am', type: 'date' as const, value: '2026-03-20' }]
    const { wrapper, press, actions } = await mountCard({ card: { ...samples.pending.card, inputs } })
    // February has no 31st in any year, so this text can't become a day.
    await wrapper.get('input').setValue('31.02.')
    await press('Ja, mach das')
    expect(actions.confirm).not.toHaveBeenCalled()
    await press('Nein')
    // One call in total: the yes before it left none, and the no goes through in spite of the
    // unreadable day.
    expect(actions.confirm).toHaveBeenCalledOnce()
  })

  it('takes back every edit when the new plan is refused', async () => {
    const { input, leave, server, toasts } = await mountWithInputs()
    server[REPLAN] = new Refusal(422, 'Die Adresse ist ungültig.')
    await input(0).setValue('Mahnung')
    // Only this second field is left, so one request carries both edits, and its refusal must
    // reset both, including the subject.
    await input(1).setValue('niemand')
    await leave(1)
    expect([input(0).element.value, input(1).element.value]).toEqual([
      'Zahlungserinnerung',
      'anna.hofer@post.example',
    ])
    expect(toasts()).toEqual(['Die Adresse ist ungültig.'])
  })

  it('keeps the edits when the new plan gets no answer, and takes a yes only once it shows that plan', async () => {
    const { input, leave, requests, server, fetch, press, actions, text } = await mountWithInputs()
    server['GET /api/health'] = {}
    // Fails a single time. The next request is answered from the server map again.
    fetch.mockRejectedValueOnce(new TypeError('Failed to fetch'))
    await input(0).setValue('Mahnung')
    await leave(0)
    expect(input(0).element.value).toBe('Mahnung')

    // The lost plan is asked for again and shown, but this yes doesn't count as a decision, since
    // the user had not seen the plan when pressing. The second press decides.
    await press('Ja, mach das')
    expect(requests.at(-1)).toMatchObject({ call: REPLAN, body: { inputs: { subject: 'Mahnung' } } })
    expect(text()).toContain('Mahnung an Familie Hofer')
    expect(actions.confirm).not.toHaveBeenCalled()
    await press('Ja, mach das')
    expect(actions.confirm).toHaveBeenCalledOnce()
  })

  it('keeps what is typed while it plans, and plans it in turn', async () => {
    const { input, leave, fetch, press, actions, settle } = await mountWithInputs()
    const { card } = samples.withInputs
    // Collects the resolvers of the open requests, oldest first, so that planWith can answer them
    // one after the other.
    const arrive: ((response: Response) => void)[] = []
    const planWith = async (values: Record<string, string>) => {
      const inputs = card.inputs!.map((one) => ({ ...one, value: values[one.key] ?? one.value }))
      arrive.shift()!(Response.json({ card: { ...card, inputs } }))
      await settle()
    }
    fetch.mockImplementation(() => new Promise((resolve) => arrive.push(resolve)))
    await input(0).setValue('Mahnung')
    await leave(0)
    await input(2).setValue('5,00')
    await leave(2)
    // This answer knows nothing of the fee and brings the old one back with it. The 5,00 typed in
    // the meantime must not be overwritten.
    await planWith({ subject: 'Mahnung' })
    expect(input(2).element.value).toBe('5,00')
    // Now a plan covers both edits, which leaves nothing to send along with the yes.
    await planWith({ subject: 'Mahnung', fee: '5,00' })
    expect(input(2).element.value).toBe('5,00')
    await press('Ja, mach das')
    expect(vi.mocked(actions.confirm).mock.lastCall).toHaveLength(3) // as planned
  })

  it('drops a plan that arrives for a former step', async () => {
    const { wrapper, input, leave, fetch, text, button, settle } = await mountWithInputs()
    // A promise runs its executor at once, so arrive is set before its first use. The "!" tells
    // TypeScript so.
    let arrive!: (response: Response) => void
    fetch.mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)))
    await input(0).setValue('Mahnung')
    await leave(0)
    expect(text()).toContain('Ich plane neu …')
    expect(button('Ja, mach das')?.element.disabled).toBe(true)

    const nextStep = { ...samples.pending.card, stepId: 'step-2' }
    // The step changes while the plan for the former one is still open. Its late answer must
    // neither replace the new card nor leave the yes locked.
    await wrapper.setProps({ card: nextStep })
    arrive(Response.json(samples.withInputs.answers[REPLAN]))
    await settle()
    expect(text()).toContain('Drei Überweisungen')
    expect(button('Ja, mach das')?.element.disabled).toBe(false)
  })

  it('stays as it was when the decision fails', async () => {
    const confirm = () => Promise.reject(new ApiError(503, 'down', 'Der Server ist gerade nicht da.'))
    const { press, toasts, button } = await mountCard(samples.pending, { confirm })
    await press('Ja, mach das')
    expect(toasts()).toEqual(['Der Server ist gerade nicht da.'])
    expect(button('Ja, mach das')?.element.disabled).toBe(false)
  })

  it('lets someone who may not write only decline', async () => {
    const { wrapper, button } = await mountCard(samples.readOnly)
    const controls = [wrapper.get('input'), button('Ja, mach das'), button('Nein')]
    // A button that is missing would give undefined and fail the comparison too.
    expect(controls.map((control) => control?.element.disabled)).toEqual([true, true, false])
  })

  it.each([
    ['approved', 'Erledigt'],
    ['approvedWithResult', 'Die Überweisung liegt zur Freigabe bereit.'],
    ['rejected', 'Abgelehnt – nichts geändert'],
    ['expired', 'Abgelaufen – frag mich einfach noch einmal'],
    ['failed', 'Hat nicht geklappt'],
  ] as const)('tells the outcome: %s', async (name, outcome) => {
    const { wrapper } = await mountCard(samples[name])
    expect(wrapper.get('[role=status]').text()).toBe(outcome)
    // With the outcome shown no button remains, so nothing can be decided a second time.
    expect(wrapper.find('button').exists()).toBe(false)
  })
})
