/*
 * Mounts the canvas pane in a chat with canned answers for one document and one mail, and checks
 * what it highlights, how it sets the context of the next questions, how it frames a mail and when
 * Escape closes it. `show` opens the item in the canvas store before the first render, and returns
 * the scene together with the store, the overlay flag and the `ask` spy. The evidence viewer is a
 * stub that notes the last highlight it was given.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { h, provide, ref } from 'vue'
import { CARD_ACTIONS, DEFAULT_CARD_ACTIONS } from '@/pendro/cards/context'
import { useCanvas, type CanvasItem } from '@/stores/shell/useCanvas'
import { mountInChat } from '@/testing/mountInChat'
import CanvasPane from './CanvasPane.vue'

/**
 * `vi.mock` is moved above the imports, so the object that its factory writes to has to be hoisted
 * too.
 */
const { viewer } = vi.hoisted(() => ({ viewer: { highlight: null as unknown } }))
vi.mock('@/papers/widgets/evidence/EvidenceViewer.vue', () => ({
  default: (props: { highlight: unknown }) => void (viewer.highlight = props.highlight),
}))

const fact = (key: string, page: number | null, status = 'confirmed') => ({
  id: key,
  key,
  label: key,
  valueText: '1',
  status,
  page,
  bbox: null,
})
const answers = {
  'GET /api/documents/d': {
    id: 'd',
    title: 'Vogt',
    status: 'filed',
    facts: [fact('Betrag', 1), fact('IBAN', null), fact('Alt', 1, 'superseded')],
  },
  'GET /api/mail/messages/m': {
    ref: 'm7',
    subject: '',
    from: { address: 'ott@example.org' },
    bodyText: '<b>"fett"</b>',
    webLink: 'javascript:alert(1)',
  },
}

async function show(item: CanvasItem) {
  const canvas = useCanvas()
  const overlay = ref(false)
  const ask = vi.fn()
  onTestFinished(canvas.close)
  const scene = await mountInChat(
    () => {
      provide(CARD_ACTIONS, { ...DEFAULT_CARD_ACTIONS, ask })
      canvas.open(item)
      // `overlay` is read inside the render function, so a later change of the ref reaches the
      // pane as a new prop.
      return () => h(CanvasPane, { overlay: overlay.value })
    },
    { answers },
  )
  return { ...scene, canvas, overlay, ask }
}

it('points at the given page when the fact has none, and at a fact each time it is chosen', async () => {
  const { press, text } = await show({ kind: 'document', documentId: 'd', page: 2, focusField: 'IBAN' })
  const places = [viewer.highlight]
  // The same fact is pressed twice. Both highlights name page 1 but must not be equal, or the
  // viewer would see no change on the second press.
  for (let time = 0; time < 2; time++) {
    await press('Betrag1')
    places.push(viewer.highlight)
  }
  expect(places).toMatchObject([{ page: 2 }, { page: 1 }, { page: 1 }])
  expect(places[1]).not.toEqual(places[2])
  expect(text()).not.toContain('Alt')
})

it('makes the document the only subject of the next questions, or none', async () => {
  const { press, chat } = await show({ kind: 'document', documentId: 'd' })
  chat.setContext({ caseId: 'p' })
  await press('Frag zu diesem Dokument')
  expect(chat.context).toEqual({ documentIds: ['d'] })
  await press('Fragen beziehen sich darauf')
  expect(chat.context).toBeNull()
})

it('shows a mail without trusting it', async () => {
  const { press, control, ask } = await show({ kind: 'mail', messageId: 'm' })
  const frame = document.querySelector('iframe')!
  expect(frame.getAttribute('sandbox')).not.toMatch(/scripts|same-origin|forms/)
  expect(frame.getAttribute('srcdoc')).toContain('&lt;b&gt;&quot;fett&quot;')
  // The mail's link has a `javascript:` address, so no button may offer it.
  expect(control('In Outlook')).toBeUndefined()

  await press('Ablegen')
  expect(ask).toHaveBeenCalledWith('Leg Mail m7 ab', { label: '„(ohne Betreff)“ ablegen' })
})

it('closes on Escape only while it covers the chat', async () => {
  const { canvas, overlay, settle } = await show({ kind: 'document', documentId: 'd' })
  // `dispatchEvent` returns true here, as the event isn't cancelable, so the result is whether the
  // canvas is still open.
  const staysOpen = () =>
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })) && canvas.isOpen
  expect(staysOpen()).toBe(true)
  overlay.value = true
  await settle()
  expect(staysOpen()).toBe(false)
})
