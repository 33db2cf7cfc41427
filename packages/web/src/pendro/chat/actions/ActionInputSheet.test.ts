/*
 * Exercises the sheet that asks for an action's inputs before it runs: required fields, photos, a
 * project list that fails to load, and texts too long to use offline. Each test opens it through
 * `ask`, fills it in and submits; a successful submit closes the sheet and calls `onRun` with the
 * entered values, the photos, the resolved values and the filled prompt, while a failed one keeps
 * it open with its contents.
 */
import type { ActionInput } from '@vandrel/shared'
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import { expect, it, vi } from 'vitest'
import { h, ref } from 'vue'
import { SERVER_TROUBLE, type SampleAnswers } from '@/pendro/cards/sampleKit'
import { useOfflineStore } from '@/stores/offline'
import { mountInChat } from '@/testing/mountInChat'
import ActionInputSheet from './ActionInputSheet.vue'

// The fixed prefix makes the length of an offline prompt predictable: "Schreib: " adds 9
// characters to the text.
vi.mock('@/stores/chat/offlinePrompt', () => ({
  offlinePrompt: async (_id: string, values: { text: string }) => `Schreib: ${values.text}`,
}))

const RUN = 'POST /api/actions/a/run'
const FILLED = { prompt: 'Schreib den Bericht', conversationHint: {} }

const input = (kind: ActionInput['kind'], more: Partial<ActionInput> = {}): ActionInput => ({
  kind,
  key: kind,
  label: kind,
  required: true,
  ...more,
})
const photo = (name: string) => new File([name], name, { type: 'image/jpeg' })

async function ask(inputs: ActionInput[], answers: SampleAnswers = {}) {
  // Fills in only a missing answer, and in the caller's own object, so a test can still change
  // that object after mounting.
  answers[RUN] ??= FILLED
  const open = ref(true)
  const onRun = vi.fn()
  const action = { id: 'a', title: 'Bericht', inputs, produces: [] } as unknown as LibraryAction
  // Hands over two photos whatever number it is asked for, so the sheet's own limits show.
  const openCamera = vi.fn(async (_most: number) => [photo('eins.jpg'), photo('zwei.jpg')])
  const scene = await mountInChat(
    () => () =>
      h(ActionInputSheet, {
        action,
        openCamera,
        onRun,
        modelValue: open.value,
        'onUpdate:modelValue': (is) => (open.value = is),
      }),
    { answers },
  )
  async function type(selector: string, value: string) {
    // Object.assign returns the element, so the event goes out from the field whose value was just
    // set.
    Object.assign(document.querySelector(selector)!, { value }).dispatchEvent(new Event('input'))
    await scene.settle()
  }
  async function submit() {
    document.querySelector('form')!.dispatchEvent(new Event('submit'))
    await scene.settle()
  }
  return { ...scene, open, onRun, openCamera, type, submit }
}

it('runs only when nothing required is missing, and once', async () => {
  const { submit, press, text, onRun, open } = await ask([
    input('select', { options: ['Ja', 'Nein'] }),
    input('period', { default: 'heute' }),
    input('photo', { multiple: false }),
    input('party', { required: false, default: ' ' }),
  ])
  await submit()
  // The choice and the photo are missing. The period has a default, and the blank party is
  // optional.
  expect(text().match(/Bitte ausfüllen\./g)).toHaveLength(2)

  await press('Nein')
  await press('Foto aufnehmen')
  expect(text()).not.toContain('Bitte ausfüllen.')
  // Both submits start before either has finished, as with a double tap; only one may run.
  await Promise.all([submit(), submit()])

  expect(open.value).toBe(false)
  // Of the two photos only the first is kept, since the field takes one. The blank party is left
  // out, and "heute" goes along as entered first and then resolved to something else.
  expect(onRun).toHaveBeenCalledExactlyOnceWith(
    { select: 'Nein', period: 'heute' },
    [expect.objectContaining({ name: 'eins.jpg' })],
    { select: 'Nein', period: expect.not.stringMatching(/^heute$/) },
    FILLED,
  )
})

it('lets the camera take no more photos than still fit: the others would be lost', async () => {
  const { press, openCamera } = await ask([input('photo')])
  await press('Foto aufnehmen')
  await press('Foto aufnehmen')
  // Ten fit at first; the two taken leave room for eight.
  expect(openCamera.mock.calls).toEqual([[10], [8]])
})

it('lets the project be typed when the list does not come', async () => {
  const { type, submit, onRun } = await ask([input('project')], { 'GET /api/cases': SERVER_TROUBLE })
  await type('[placeholder="Projekt, z. B. Halle 3"]', ' Halle 3 ')
  await submit()
  // The first argument keeps the text as typed, the third has it trimmed.
  expect(onRun).toHaveBeenCalledWith({ project: ' Halle 3 ' }, [], { project: 'Halle 3' }, FILLED)
})

it('keeps a text that would be cut without the server', async () => {
  const { type, submit, text, open } = await ask([input('text')])
  useOfflineStore().online = false
  await type('textarea', 'x'.repeat(1995))
  await submit()
  // 1995 typed characters and the 9 of the prefix make 2004, over the limit of 2000 although the
  // text alone would fit.
  expect(text()).toContain('Bitte kürzer fassen – höchstens 2000 Zeichen (2004).')
  expect(open.value).toBe(true)
})

it('holds what was entered until the question can be asked', async () => {
  const answers: SampleAnswers = { [RUN]: SERVER_TROUBLE }
  const { type, submit, onRun, open } = await ask([input('text')], answers)
  await type('textarea', 'Drei Mann im Keller')
  await submit()
  expect([open.value, document.querySelector('textarea')!.value]).toEqual([true, 'Drei Mann im Keller'])
  expect(onRun).not.toHaveBeenCalled()

  // The scene still reads from this object, so the next submit succeeds without typing anything
  // again.
  answers[RUN] = FILLED
  await submit()
  expect(open.value).toBe(false)
  expect(onRun).toHaveBeenCalledOnce()
})
