/*
 * Follows a question through the ask bar, from a press or typed text to the emitted `submit`. The
 * voice module is mocked and the server's transcription is spied on, so a test chooses between a
 * recording sent to the server and the recognizer of the device. Some state outlives a single bar:
 * the unsent question, the count of docked bars, and the knowledge that the server can't
 * transcribe. That is why bars are unmounted after their test and the last test has to stay last.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { useOfflineStore } from '@/stores/offline'
import { useToast } from '@/stores/toasts'
import AskBar from './AskBar.vue'
import { dockedAskBars } from './dockedAskBars'

/**
 * `vi.mock` is moved above the imports, so its factory can only use an object that `vi.hoisted`
 * has created just as early.
 */
const voice = vi.hoisted(() => ({
  startVoiceRecording: vi.fn(),
  startSpeechRecognition: vi.fn(),
  mayUseRecognizer: vi.fn(),
  stopSpeaking: vi.fn(),
}))
vi.mock('@/pendro/voice/voice', () => voice)
// The real module stays in place except for this one answer, which lets the bar record whatever
// the test environment supports.
vi.mock('@/pendro/voice/voiceSupport', async (original) => ({
  ...(await original<object>()),
  canCaptureVoice: () => true,
}))

/**
 * The tests vary only the size: 1499 bytes end as "nothing heard", 2000 bytes go to the server.
 */
const recordingOf = (bytes: number) => ({
  mimeType: 'audio/mp4',
  stop: async () => new Blob([new Uint8Array(bytes)]),
  cancel: vi.fn(),
})

/** A recognizer whose text comes when the test says it. */
function recognizer() {
  let say = (_text: string) => {}
  // A promise runs its executor at once, so `say` already is the resolver when the object is
  // returned below.
  const listening = { stop: vi.fn(), abort: vi.fn(), result: new Promise((resolve) => (say = resolve)) }
  voice.startSpeechRecognition.mockReturnValue(listening)
  return { ...listening, say }
}

function mountBar(props = {}) {
  const wrapper = mount(AskBar, { props })
  // Runs after a failed test too, so a bar left over can't disturb the next one.
  onTestFinished(() => wrapper.unmount())
  async function press(label: string) {
    await wrapper.get(`button[aria-label="${label}"]`).trigger('click')
    // A press may load modules on demand. Their imports have to settle before the promises that
    // follow from them can be flushed.
    await vi.dynamicImportSettled()
    await flushPromises()
  }
  return { wrapper, press }
}

const lastToast = () => useToast().toasts.at(-1)?.text

beforeEach(() => {
  setActivePinia(createPinia())
  // The reset also takes away return values, so the defaults must be set after it. They describe
  // the usual case: the recognizer is allowed and a recording is long enough.
  vi.resetAllMocks()
  voice.mayUseRecognizer.mockResolvedValue(true)
  voice.startVoiceRecording.mockResolvedValue(recordingOf(2000))
})

it('sends what was said, and nothing for a recording without a word', async () => {
  const transcribe = vi.spyOn(api.voice, 'transcribe').mockResolvedValue({ text: ' Was ist fällig? ' })
  const { wrapper, press } = mountBar()
  // Used up by the first recording; the second falls back to the 2000 bytes from `beforeEach`.
  voice.startVoiceRecording.mockResolvedValueOnce(recordingOf(1499))
  for (const label of ['Sprechen', 'Aufnahme beenden']) await press(label)
  expect(lastToast()).toMatch(/^Ich habe nichts gehört/)
  expect(transcribe).not.toHaveBeenCalled()

  for (const label of ['Sprechen', 'Aufnahme beenden']) await press(label)
  expect(transcribe.mock.calls[0]?.[1]).toBe('aufnahme.m4a')
  expect(wrapper.emitted('submit')).toEqual([['Was ist fällig?']])
  // The first three voice events belong to the silent attempt and are skipped. `flat` unwraps the
  // argument array that is kept for each event.
  expect(wrapper.emitted('voice')?.slice(3).flat()).toEqual(['recording', 'transcribing', 'idle'])
})

it('opens the microphone once for a double press, and closes it when the bar has gone meanwhile', async () => {
  const recording = recordingOf(2000)
  let allow = () => {}
  // Stays pending through both presses and the unmount, as if the browser were still asking for
  // permission. The recording arrives only with `allow()`, when no bar is left to use it, and must
  // then be cancelled.
  voice.startVoiceRecording.mockReturnValue(new Promise((resolve) => (allow = () => resolve(recording))))
  const { wrapper, press } = mountBar()
  for (const label of ['Sprechen', 'Sprechen']) await press(label)
  wrapper.unmount()
  allow()
  await flushPromises()
  expect(voice.startVoiceRecording).toHaveBeenCalledOnce()
  expect(recording.cancel).toHaveBeenCalled()
})

it('offline, listens with the device, and drops what comes after Escape', async () => {
  useOfflineStore().online = false
  const device = recognizer()
  const { wrapper, press } = mountBar()
  await press('Sprechen')
  await wrapper.get('button').trigger('keydown', { key: 'Escape' })
  // The mocked `abort` doesn't settle the result, so this text really does reach the bar after
  // Escape, and the bar itself has to ignore it.
  device.say('zu spät')
  await flushPromises()
  expect(device.abort).toHaveBeenCalled()
  expect(wrapper.emitted('submit')).toBeUndefined()
  expect(wrapper.get('input').element.value).toBe('')
})

it('leaves the recognizer alone where the trade forbids it', async () => {
  // Offline rules out the server and the refusal below rules out the device, which leaves typing
  // as the only way.
  useOfflineStore().online = false
  voice.mayUseRecognizer.mockResolvedValue(false)
  await mountBar().press('Sprechen')
  expect(voice.startSpeechRecognition).not.toHaveBeenCalled()
  expect(lastToast()).toBe('Spracheingabe geht hier leider nicht. Tippe Deine Frage einfach ein.')
})

it('keeps a question for whoever looks something up first, until it is asked', async () => {
  const field = ({ wrapper }: ReturnType<typeof mountBar>) => wrapper.get('input')
  const first = mountBar()
  await field(first).setValue('Was kostet')
  // Unmounted without asking, so the text has to survive outside the component. The second bar
  // picks it up and submits it with Enter, after which the third must start empty.
  first.wrapper.unmount()
  const second = mountBar()
  await flushPromises()
  expect(field(second).element.value).toBe('Was kostet')
  await field(second).trigger('keydown', { key: 'Enter' })
  second.wrapper.unmount()
  const third = mountBar()
  await flushPromises()
  expect(field(third).element.value).toBe('')
})

it('keeps the toasts lifted until the last docked bar has gone', () => {
  const lift = () => document.documentElement.style.getPropertyValue('--dock-h')
  const [first, second] = [mountBar({ dock: true }), mountBar({ dock: true })]
  first.wrapper.unmount()
  // One of two bars is gone: the count drops to 1 but the height stays. Only the step to 0 removes
  // the property.
  expect([dockedAskBars.value, lift()]).toEqual([1, '68px'])
  second.wrapper.unmount()
  expect([dockedAskBars.value, lift()]).toEqual([0, ''])
})

// The last one: what the page learns here it keeps.
it('lets every bar listen with the device once the server has said that it cannot', async () => {
  vi.spyOn(api.voice, 'transcribe').mockRejectedValue(new ApiError(501, 'not_here', 'Das geht hier nicht.'))
  const first = mountBar()
  for (const label of ['Sprechen', 'Aufnahme beenden']) await first.press(label)
  expect(lastToast()).toMatch(/^Der Server kann Sprache gerade nicht auswerten/)

  const device = recognizer()
  // Without automatic submitting, the recognized words stay in the field, where the test can read
  // them. The offline store isn't touched here, so it is the 501 from the first bar that sends the
  // second to the device.
  const second = mountBar({ autoSubmitVoice: false })
  await second.press('Sprechen')
  device.say('Hallo')
  await flushPromises()
  expect(second.wrapper.get('input').element.value).toBe('Hallo')
})
