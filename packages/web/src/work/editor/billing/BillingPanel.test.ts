import type { OutgoingDocKind } from '@vandrel/shared'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { EditorBilling, EditorDoc, EditorDocMeta, NumberRange } from '@vandrel/shared/wire/editor'
import { enableAutoUnmount, flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { editorDocsApi } from '@/api/tables/editorDocsApi'
import { invoiceApi } from '@/api/tables/invoiceApi'
import { acceptConfirm, cancelConfirm, closeConfirm, confirmState } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import BillingPanel from './BillingPanel.vue'
import NumberRangeRow from './NumberRangeRow.vue'

const DRAFT: EditorBilling = { status: 'draft', billingType: 'rechnung' }
const FINAL: EditorBilling = { status: 'final', billingType: 'rechnung', number: 'RE-7' }

enableAutoUnmount(afterEach)
afterEach(() => void vi.restoreAllMocks())
beforeEach(() => {
  vi.spyOn(invoiceApi, 'check').mockResolvedValue({ missing: [], warnings: [] })
  vi.spyOn(invoiceApi, 'chain').mockResolvedValue([])
})

const emptyRouter = () =>
  createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })

async function showPanel(billing: EditorBilling, stored: EditorDocMeta = {}, prepare = async () => true) {
  const meta = reactive(stored)
  const router = emptyRouter()
  const panel = mount(BillingPanel, {
    props: {
      docId: 'd1',
      kind: 'invoice',
      meta,
      billing,
      editable: billing === DRAFT,
      canWrite: true,
      prepare,
    },
    global: {
      plugins: [router],
      stubs: {
        ESheet: {
          props: ['modelValue'],
          template: '<dialog v-if="modelValue"><slot /><slot name="footer" /></dialog>',
        },
      },
    },
  })
  await flushPromises()
  return { panel, meta }
}

async function press(within: Pick<VueWrapper, 'findAll'>, text: string) {
  await within
    .findAll('button')
    .find((button) => button.text() === text)!
    .trigger('click')
  await flushPromises()
}

const lastToast = () => useToast().toasts.at(-1)?.text

describe('the options of an invoice', () => {
  it('replaces a type that belongs to offers, and shows the choice before it is saved', async () => {
    const { panel, meta } = await showPanel({ ...DRAFT, billingType: 'angebot' }, { billingType: 'angebot' })
    await panel.setProps({ editable: true, kind: 'offer' })
    await panel.setProps({ kind: 'invoice' })
    expect(meta.billingType).toBe('rechnung')
    expect(panel.get('[role=combobox]').text()).toBe('Rechnung')
  })

  it.each<[string, string, EditorDocMeta, EditorDocMeta]>([
    ['2', '2,5', { skonto: { days: 7 } }, { skonto: { percent: 2.5, days: 7 } }],
    ['2', '', { skonto: { percent: 2, days: 0 } }, {}],
    ['14', '0', {}, { paymentDays: 0 }],
    [
      '14',
      '30',
      { date: '2026-12-27', dueDate: '2027-01-10' },
      { date: '2026-12-27', dueDate: '2027-01-26', paymentDays: 30 },
    ],
    ['14', '-3', { paymentDays: 14 }, {}],
    ['14', 'bald', { paymentDays: 14 }, {}],
    ['14', '2 Wochen', { paymentDays: 14 }, {}],
    ['14', '2 Wo.', { paymentDays: 14 }, {}],
    ['z. B. DE123456789', ' de 123 456 ', { buyerVatId: 'X' }, { buyerVatId: 'DE123456' }],
  ])('stores what the field with the example %j makes of %j', async (placeholder, typed, before, after) => {
    const { panel, meta } = await showPanel(DRAFT, before)
    await panel.get(`[placeholder="${placeholder}"]`).setValue(typed)
    expect({ ...meta }).toStrictEqual({ ...after, billingType: 'rechnung' })
  })

  it('leaves a term that is no number in its field, with a word about it, until it is one', async () => {
    const { panel } = await showPanel(DRAFT, { paymentDays: 30 })
    const field = panel.get<HTMLInputElement>('[placeholder="14"]')
    const shown = async (typed: string) => {
      await field.setValue(typed)
      await flushPromises()
      return [field.element.value, panel.text().includes('Nur eine Zahl, bitte.')]
    }
    expect(await shown('sofort')).toEqual(['sofort', true])
    expect(await shown('7 Tage')).toEqual(['7', false])
  })

  it('forgets § 13b when it is switched off, and remembers a no to § 19', async () => {
    const { panel, meta } = await showPanel(DRAFT, { reverseCharge: true, smallBusiness: true })
    const boxes = () => panel.findAll('[type=checkbox]')
    expect(boxes()).toHaveLength(1)
    await boxes()[0]!.setValue(false)
    await boxes()[1]!.setValue(false)
    expect({ ...meta }).toStrictEqual({ smallBusiness: false, billingType: 'rechnung' })
  })
})

it('changes nothing of a draft that is only looked at, and names its type before it is issued', async () => {
  const { panel, meta } = await showPanel(DRAFT)
  expect([panel.emitted('change'), { ...meta }]).toEqual([undefined, {}])
  await press(panel, 'Abschließen')
  expect([panel.emitted('change')?.length, { ...meta }]).toEqual([1, { billingType: 'rechnung' }])
})

describe('finalizing', () => {
  it('changes nothing before it has looked for a colleague’s newer version', async () => {
    const prepare = vi.fn(async () => false)
    const { panel, meta } = await showPanel(DRAFT, {}, prepare)
    await press(panel, 'Abschließen')
    expect([prepare.mock.calls.length, meta]).toEqual([1, {}])
    prepare.mockResolvedValue(true)
    await press(panel, 'Abschließen')
    expect([prepare.mock.calls.length, meta]).toEqual([3, { billingType: 'rechnung' }]) // and saves it
  })

  it('is not offered for a text that could not be saved', async () => {
    const { panel } = await showPanel(DRAFT, {}, async () => false)
    await press(panel, 'Abschließen')
    expect(panel.find('dialog').exists()).toBe(false)
  })

  it.each([
    ['R-2027-', false],
    ['R-2027-14', true],
  ])('says that a number typed on the page is replaced: %s', async (number, isTold) => {
    const { panel } = await showPanel(DRAFT, { number })
    await press(panel, 'Abschließen')
    expect(panel.get('dialog').text().includes(`Statt „${number}“`)).toBe(isTold)
  })

  it.each([
    [{ skonto: { percent: 2 } }, true],
    [{ skonto: { percent: 2, days: 7 } }, false],
    [{ skonto: { percent: 2, days: 7 }, billingType: 'gutschrift' }, false], // never grants one
  ] as const)('says that a discount without its days is not granted: %j', async (meta, isTold) => {
    const { panel } = await showPanel(DRAFT, meta)
    await press(panel, 'Abschließen')
    expect(panel.get('dialog').text().includes('Skonto steht so nicht auf dem Beleg')).toBe(isTold)
  })

  it.each([
    ['2026-12-30', '2027-01-03', true],
    ['2027-01-04', '2027-01-03', false],
    ['2027-01-04', '2027-01-31', false], // the rent of a month, or a deposit
  ] as const)(
    'asks whether a past day of service after the invoice’s is right: %s, %s',
    async (date, serviceDate, isAsked) => {
      vi.useFakeTimers({ now: new Date('2027-01-04T09:00'), toFake: ['Date'] })
      const { panel } = await showPanel(DRAFT, { date, serviceDate })
      await press(panel, 'Abschließen')
      expect(panel.get('dialog').text().includes('Das Leistungsdatum 03.01.2027 liegt nach')).toBe(isAsked)
      vi.useRealTimers()
    },
  )

  it('dates a draft by the day of its issue, unless somebody chose another one', async () => {
    vi.useFakeTimers({ now: new Date('2027-01-04T09:00'), toFake: ['Date'] })
    const begun = { actor: 'Mia', actorKind: 'user', label: 'Angelegt', at: '2026-12-20T08:00:00Z' }
    vi.spyOn(editorDocsApi, 'history').mockResolvedValue([begun])
    const { panel, meta } = await showPanel(DRAFT, { dueDate: '2027-01-03' })
    const issueWith = async (date: string) => {
      meta.date = date
      await press(panel, 'Abschließen')
      return [meta.date, meta.dueDate]
    }
    expect(await issueWith('2026-12-31')).toEqual(['2026-12-31', '2027-01-03'])
    expect(await issueWith('2026-12-20')).toEqual(['2027-01-04', '2027-01-18'])
    vi.setSystemTime(new Date('2027-01-05T09:00')) // not issued after all, but on the next morning
    expect(await issueWith('2027-01-04')).toEqual(['2027-01-05', '2027-01-19'])
    expect(await issueWith('2026-12-20')).toEqual(['2026-12-20', '2027-01-19']) // put back
    vi.useRealTimers()
  })

  it.each([
    [FINAL, 'Rechnung RE-7 abgeschlossen und abgelegt.', 1],
    [DRAFT, 'Zu spät.', undefined],
  ])(
    'goes by the document at the server when no answer came: $status',
    async (billing, toast, replacements) => {
      vi.spyOn(invoiceApi, 'finalize').mockRejectedValue(new ApiError(0, 'timeout', 'Zu spät.'))
      vi.spyOn(editorDocsApi, 'get').mockResolvedValue({ billing } as EditorDoc)
      const { panel } = await showPanel(DRAFT)
      await panel.setProps({ finalizeAsk: 1 })
      await flushPromises()
      await press(panel.get('dialog'), 'Abschließen')
      expect([lastToast(), panel.emitted('replaced')?.length]).toEqual([toast, replacements])
    },
  )
})

it.each<[Partial<EditorBilling>, string[]]>([
  [{}, ['Stornieren', 'Gutschrift']],
  [{ billingType: 'abschlagsrechnung' }, ['Stornieren', 'Abschlagsrechnung', 'Schlussrechnung']],
  [{ billingType: 'stornorechnung' }, []],
  [{ status: 'cancelled' }, []],
])('offers what can follow an invoice with %j', async (billing, actions) => {
  const { panel } = await showPanel({ ...FINAL, ...billing })
  expect(panel.findAll('.e-button').map((button) => button.text())).toEqual([
    ...actions,
    'Nummernkreise',
    'Mahnlauf',
  ])
})

const asksNothing = () => expect(confirmState.current).toBeNull()
it.each([
  ['angebot', 7426.79, 'Rechnung', acceptConfirm, ['confirmed']],
  ['angebot', 7426.79, 'Rechnung', cancelConfirm, ['d1']],
  ['angebot', 7426.79, 'Rechnung', closeConfirm, []],
  ['angebot', 7426.79, 'Auftragsbestätigung', asksNothing, ['d1']],
  ['angebot', 6260.59, 'Rechnung', asksNothing, ['d1']],
  ['abschlagsrechnung', 7426.79, 'Schlussrechnung', acceptConfirm, ['confirmed']],
] as const)(
  'bills an order by what was confirmed since, if one says so: %s, %d €, %s',
  async (billingType, gross, target, answer, sources) => {
    const entryOf = (type: OutgoingDocKind) =>
      ({
        id: type,
        billingType: type,
        number: 'N-1',
        gross: 6260.59,
        status: 'final',
        current: type === billingType,
      }) as const
    vi.spyOn(invoiceApi, 'chain').mockResolvedValue([
      entryOf('angebot'),
      entryOf('abschlagsrechnung'),
      { ...entryOf('auftragsbestaetigung'), id: 'confirmed', gross },
    ])
    const derive = vi.spyOn(invoiceApi, 'derive').mockRejectedValue(new ApiError(0, 'timeout', 'Zu spät.'))
    const { panel } = await showPanel({ ...FINAL, billingType })
    await press(panel, target)
    await answer()
    await flushPromises()
    expect(derive.mock.calls.map(([id]) => id)).toEqual(sources)
  },
)

it('bills no offer before it is known what was confirmed, however slow the line', async () => {
  const { panel } = await showPanel({ ...FINAL, billingType: 'angebot' })
  const derive = vi.spyOn(invoiceApi, 'derive')
  vi.spyOn(invoiceApi, 'chain').mockRejectedValue(new ApiError(0, 'timeout', 'Zu spät.'))
  await press(panel, 'Rechnung')
  await flushPromises()
  expect(derive).not.toHaveBeenCalled()
  expect(lastToast()).toBe('Zu spät.')
})

it.each([
  [['bezahlt'], true],
  [[], false],
])('says before an invoice with the tags %j is cancelled whether it was paid', async (tags, isPaid) => {
  const get = vi.spyOn(api.documents, 'get').mockResolvedValue({ tags } as unknown as DocumentDetail)
  const { panel } = await showPanel({ ...FINAL, pdfDocumentId: 'p1' })
  await press(panel, 'Stornieren')
  expect(get).toHaveBeenCalledWith('p1', expect.any(AbortSignal))
  expect(confirmState.current?.request.text?.includes('schon bezahlt')).toBe(isPaid)
  cancelConfirm()
})

it.each([
  [' re ', '100', [{ nextSeq: 100 }], 'nächste Nummer RE-1'],
  ['rg', '', [{ prefix: 'RG' }], 'ab dem nächsten Jahr'],
  ['RE', '12.5', [], 'ganze Zahl'],
  ['RE', '1.000', [], 'ganze Zahl'],
])('saves a number range with the prefix %j and the start %j', async (prefix, start, patches, toast) => {
  const range: NumberRange = { billingType: 'rechnung', label: 'Rechnung', prefix: 'RE', nextNumber: 'RE-1' }
  const update = vi.spyOn(invoiceApi, 'updateRange').mockResolvedValue(range)
  const row = mount(NumberRangeRow, {
    props: { range, canWrite: true },
    global: { plugins: [emptyRouter()] },
  })
  await row.get('[aria-label="Kürzel Rechnung"]').setValue(prefix)
  await row.get('[aria-label="Startnummer Rechnung"]').setValue(start)
  await press(row, 'Speichern')
  expect(update.mock.calls.map(([, patch]) => patch)).toEqual(patches)
  expect(lastToast()).toContain(toast)
})
