/*
 * Drives the composer through its text field, its exposed methods and a faked voice input, and
 * checks what it emits, what stays in the field and what it writes to the chat store. Each test
 * gets a new Pinia, and `mountComposer` returns the wrapper with helpers that wait until the
 * composer has come to rest. Speech is played by calling `voice.hear`, and the state of the
 * microphone is set by hand on `voice.mic`. Hands-free rounds are started by raising `listenTick`
 * in the store.
 */
import { formatMention, mentionKey } from '@vandrel/shared'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { reactive, shallowRef } from 'vue'
import { useMentionCache } from '@/mentions/mentionCache'
import { useAuthStore } from '@/stores/auth'
import { useChatStore } from '@/stores/chat'
import { sessionOf } from '@/testing/sessions'
import Composer from './Composer.vue'

const voice = vi.hoisted(() => ({
  mic: { state: 'idle' },
  // A placeholder until a composer is mounted: the mock below then puts the composer's own
  // `onResult` here, so a call to `hear` acts like recognised speech.
  hear: (_spoken: string) => {},
  start: vi.fn(),
  stop: vi.fn(),
  cancel: vi.fn(),
}))
vi.mock('@/pendro/voice/useVoiceInput', () => ({
  canDictate: () => true,
  useVoiceInput: ({ onResult }: { onResult: (spoken: string) => void }) => {
    voice.hear = onResult
    const { start, stop, cancel } = voice
    // Each mount makes a new microphone, so tests go through `voice.mic` instead of holding on to
    // an old one. It is reactive, so the composer notices when a test sets `state`. The three
    // spies are shared by all mounts.
    return (voice.mic = reactive({ state: 'idle', start, stop, cancel }))
  },
}))

beforeEach(() => {
  setActivePinia(createPinia())
  // The spies outlive a test, so the calls to `start` and `cancel` are reset here, or the exact
  // counts in the hands-free tests would include earlier ones.
  voice.start.mockClear()
  voice.cancel.mockClear()
})

function mountComposer(busy = false) {
  const chat = useChatStore()
  vi.spyOn(chat, 'loadQuota').mockResolvedValue(null)
  const wrapper = mount(Composer, { props: { busy }, attachTo: document.body })
  onTestFinished(() => wrapper.unmount())
  const field = wrapper.get('textarea')
  // The first flush lets pending updates begin their dynamic imports, the wait lets these finish,
  // and the second flush lets the component react to what was loaded.
  async function settle() {
    await flushPromises()
    await vi.dynamicImportSettled()
    await flushPromises()
  }
  const type = (text: string) => field.setValue(text).then(settle)
  return { chat, wrapper, field, type, settle, hasList: () => wrapper.find('[role=listbox]').exists() }
}

describe('the list of actions', () => {
  it('stays closed after Escape until another slash is typed', async () => {
    const { field, type, hasList } = mountComposer()
    await type('/re')
    expect(hasList()).toBe(true)
    await field.trigger('keydown', { key: 'Escape' })
    await type('/rech')
    expect(hasList()).toBe(false)
    // The second slash is a trigger of its own, at index 6 instead of 0, so the earlier Escape
    // doesn't count for it.
    await type('/rech /')
    expect(hasList()).toBe(true)
  })

  it('is not offered while an answer runs, and Enter then keeps the text', async () => {
    const { wrapper, field, type, hasList } = mountComposer(true)
    await type('/re')
    await field.trigger('keydown', { key: 'Enter' })
    expect(hasList()).toBe(false)
    expect(wrapper.emitted('send')).toBeUndefined()
    expect(field.element.value).toBe('/re')
  })
})

it('shows the names in a question that comes back by itself, and sends it as before', async () => {
  const ref = { kind: 'person', id: '3f1a9c52-0d6e-4b7a-9c11-5a2e8f4d7b60' } as const
  // The name is put in the cache under the key of the mention, so the field can show a label for
  // an id that the question holds only in its formatted form.
  useMentionCache().items.set(mentionKey(ref), { ...ref, label: 'Jonas Weber', access: true } as never)
  const question = `Wann kommt ${formatMention(ref)}?`
  const { chat, wrapper, field, settle } = mountComposer()
  chat.typed = question
  await settle()
  expect(field.element.value).toBe('Wann kommt @Jonas Weber?')
  await field.trigger('keydown', { key: 'Enter' })
  // The first emission is the list of its arguments, so `toContain` asks for an argument that
  // equals the formatted question, not the text with the visible name.
  expect(wrapper.emitted('send')?.[0]).toContain(question)
})

it('keeps attached files at hand while another screen is open, and for nobody else', async () => {
  const attachedAnew = () => {
    const { wrapper } = mountComposer()
    const shown = wrapper.text()
    wrapper.unmount()
    return shown.includes('beleg.txt')
  }
  await useAuthStore().finishLogin(sessionOf('me'))
  const { wrapper } = mountComposer()
  wrapper.vm.addFiles([new File(['x'], 'beleg.txt')])
  wrapper.unmount()
  // Looks twice, since the first new composer must not use up the kept files for the next one.
  expect([attachedAnew(), attachedAnew()]).toEqual([true, true])
  await useAuthStore().finishLogin(sessionOf('other'))
  expect(attachedAnew()).toBe(false)
})

it('begins a dictation with the word of the button pressed last, and keeps what was typed', async () => {
  const { wrapper, field, type, settle } = mountComposer()
  const { startDictation } = wrapper.vm as unknown as { startDictation: (prefill?: string) => void }
  async function beginWith(prefill?: string) {
    startDictation(prefill)
    await settle()
    return field.element.value
  }
  expect(await beginWith('Bautagebuch ')).toBe('Bautagebuch ')
  expect(await beginWith('Mangel ')).toBe('Mangel ')
  // Without a word of its own, a dictation also clears the word that the button before it had put
  // in.
  expect(await beginWith()).toBe('')
  await type('Kran bestellen')
  // Typed text isn't a prefill, so here the button's word gives way to it.
  expect(await beginWith('Mangel ')).toBe('Kran bestellen')
})

it('sends a question with what is being said: "Mangel" went out alone, and its words stayed behind', async () => {
  const { wrapper, field, type, settle } = mountComposer()
  await type('Mangel ')
  const send = () => field.trigger('keydown', { key: 'Enter' }).then(settle)

  voice.mic.state = 'recording'
  // Stops without calling `hear`, so the field still holds just "Mangel " and nothing may be sent,
  // although that text alone would be sendable.
  voice.stop.mockImplementationOnce(async () => (voice.mic.state = 'idle')) // nothing was understood
  await send()
  expect(wrapper.emitted('send')).toBeUndefined()

  voice.mic.state = 'recording'
  // The words arrive while `stop` is still running, so the composer must wait for it before it
  // reads the field. "Mangel " and the spoken words then go out as one question.
  voice.stop.mockImplementationOnce(async () => {
    voice.mic.state = 'idle'
    voice.hear('Fliese im Bad gesprungen')
  })
  await send()
  expect(wrapper.emitted('send')).toEqual([['Mangel Fliese im Bad gesprungen', []]])

  voice.mic.state = 'starting' // the browser's question for the microphone may stay open
  await type('Und das Maß?')
  await send()
  // While the microphone is only starting there is nothing to wait for, so the typed question goes
  // out at once as the second emission.
  expect(wrapper.emitted('send')).toHaveLength(2)
})

describe('hands-free', () => {
  it('sends what is said and listens again after the answer, until a question is typed', async () => {
    const { chat, wrapper, field, type, settle } = mountComposer()
    chat.handsFree = true
    voice.hear('Was ist fällig?')
    expect(wrapper.emitted('send')).toEqual([['Was ist fällig?', []]])
    // Raising the tick stands for the end of an answer, and the composer opens the microphone
    // again.
    chat.listenTick += 1
    await settle()
    expect(voice.start).toHaveBeenCalledOnce()

    await type('Und morgen?')
    await field.trigger('keydown', { key: 'Enter' })
    expect(voice.cancel).toHaveBeenCalledOnce()
    // After a typed question the loop is over: another tick must not start the microphone, so the
    // count stays at one.
    chat.listenTick += 1
    await settle()
    expect(voice.start).toHaveBeenCalledOnce()
  })

  // The number is both how far the tick is raised and how many cancels are expected. With 1 the
  // loop has opened the microphone and must close it; with 0 it hasn't, so switching off must not
  // cancel anything.
  it.each([
    ['closes the microphone that the loop has opened', 1],
    ['leaves a dictation alone that the user has begun', 0],
  ])('when switched off, %s', async (_, rounds) => {
    const { chat, settle } = mountComposer()
    chat.handsFree = true
    voice.hear('Was ist fällig?')
    chat.listenTick += rounds
    await settle()
    chat.handsFree = false
    await settle()
    expect(voice.cancel).toHaveBeenCalledTimes(rounds)
  })

  it('keeps a question said during an answer in the field, and ends at "Stopp"', async () => {
    const { chat, wrapper, field, settle } = mountComposer(true)
    chat.handsFree = true
    voice.hear('Und morgen?')
    // "Stopp!" is taken as a command even with the exclamation mark: it ends the answer and the
    // loop, and isn't added to the question that waits in the field.
    voice.hear('Stopp!')
    await settle()
    expect(field.element.value).toBe('Und morgen?')
    expect(wrapper.emitted('send')).toBeUndefined()
    expect(wrapper.emitted('stop')).toHaveLength(1)
    expect(chat.handsFree).toBe(false)
  })
})

describe('a paper that is handed in while one talks about a project', () => {
  it('is seen to go there, need not, and goes along to another conversation', async () => {
    const { chat, wrapper, settle } = mountComposer()
    const open = shallowRef<string | null>(null)
    // The getter reads a ref, so changing `open` looks to the composer like a change of the
    // conversation's project.
    vi.spyOn(chat, 'activeConversation', 'get').mockImplementation(() => ({ caseId: open.value }) as never)
    const talkAbout = (project: string | null) => {
      open.value = project
      return settle()
    }
    const attach = () => {
      wrapper.vm.addFiles([new File(['x'], 'Rechnung.txt')])
      return settle()
    }
    chat.setContext(null)
    // The file is attached before any project is known. The context must still follow once the
    // project arrives, and change again with the next one.
    await attach()
    await talkAbout('hofer') // on a slow line, known later
    expect(chat.context).toEqual({ caseId: 'hofer' })
    await talkAbout('lindner')
    expect(chat.context).toEqual({ caseId: 'lindner' })

    await wrapper.get('[aria-label="Bezug „Projekt“ lösen"]').trigger('click')
    await settle()
    expect(chat.context).toBeNull()

    await wrapper.get('[aria-label*="Rechnung.txt"]').trigger('click')
    await settle()
    // The project was taken off by hand before. Removing the file and attaching it anew starts
    // over, so the project is set again.
    await attach()
    expect(chat.context).toEqual({ caseId: 'lindner' })
    // A conversation without a project takes away the one that came with the file.
    await talkAbout(null)
    expect(chat.context).toBeNull()
  })

  it('is seen to go there also when the sign-in has run out meanwhile on another screen', async () => {
    // The first round leaves a file behind for one user. The second signs in another user in the
    // same stores, and the project must be set for the new file as well.
    for (const user of ['me', 'other']) {
      await useAuthStore().finishLogin(sessionOf(user))
      const { chat, wrapper, settle } = mountComposer()
      vi.spyOn(chat, 'activeConversation', 'get').mockReturnValue({ caseId: 'hofer' } as never)
      wrapper.vm.addFiles([new File(['x'], 'Rechnung.txt')])
      await settle()
      expect(chat.context).toEqual({ caseId: 'hofer' })
      wrapper.unmount()
    }
  })
})
