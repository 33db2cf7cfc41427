/*
 * Checks that the composer loses nothing the user has typed, recorded, picked or staged: while a
 * message is being stored, when storing fails, after a slip, and over a change of channel or user.
 * `write` mounts it for channel 'a' with a `send` whose answer the test gives or refuses by hand.
 * The store, the drafts and the toasts are the real ones. Drafts belong to the signed-in user, so
 * each test signs in someone new.
 */
import { formatMention } from '@vandrel/shared'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { useAuthStore } from '@/stores/auth'
import { useToast } from '@/stores/toasts'
import { lateAnswer } from '@/testing/lateAnswer'
import { sessionOf } from '@/testing/sessions'
import { makeChannel, makeMessage } from '@/testing/teamMessages'
import type { TeamStagedFile } from '../store/outboxRecords'
import { useTeamStore } from '../store/teamStore'
import TeamVoiceRecorder from '../voice/TeamVoiceRecorder.vue'
import { channelsWithText, restoreDrafts, writeDraft } from './composerDrafts'
import TeamComposer from './TeamComposer.vue'

/**
 * Handed to the recorder's callback in place of a real recording, so no microphone is needed.
 */
const CLIP: TeamStagedFile = {
  key: 'v-1',
  blob: new Blob(['x']),
  name: 'sprachnachricht.webm',
  mime: 'audio/webm',
  kind: 'voice',
  durationMs: 2000,
  peaks: [1],
}

const channelNamed = (id: string) => makeChannel({ id, name: id })

/**
 * Counts up over the whole run; with the same user, a test would find the drafts of the one
 * before.
 */
let users = 0
beforeEach(async () => {
  setActivePinia(createPinia())
  await useAuthStore().finishLogin(sessionOf(`user-${++users}`)) // who comes back finds their drafts
})
afterEach(() => vi.restoreAllMocks())

function write() {
  const sending = lateAnswer<string>()
  // Only the first call gets this promise, and it must be spied on before the mount and the first
  // press.
  const send = vi.spyOn(useTeamStore(), 'send').mockReturnValueOnce(sending.promise)
  const composer = mount(TeamComposer, { props: { channel: channelNamed('a') } })
  onTestFinished(() => composer.unmount())
  const field = composer.get('textarea')
  return {
    composer,
    field,
    send,
    sending,
    // Calls the prop that the recorder gets from the composer, with 'send' as what is to become of
    // the clip.
    record: () => composer.getComponent(TeamVoiceRecorder).props('takeClip')(CLIP, 'send'),
    press: () => composer.get('[aria-label=Senden]').trigger('click'),
    staged: () => composer.findAll('[aria-label=Anhänge] > li').length,
  }
}

it('keeps what is typed and recorded while a message is still being stored', async () => {
  const { field, send, sending, record, press, staged } = write()
  await field.setValue('Erste')
  await press()
  // Typed after the press, so it is not part of the message under way. Once that is stored, only
  // the part sent, 'Erste', leaves the field.
  await field.setValue('Erste und mehr')
  record()
  await flushPromises()
  // The clip came with 'send', but must wait as staged while the first message is still open.
  expect(send).toHaveBeenCalledOnce()
  sending.give('id')
  await flushPromises()
  expect([field.element.value, staged()]).toEqual(['und mehr', 1])
})

it('loses neither a recording nor the text when a message can’t be stored', async () => {
  const { field, sending, record, staged } = write()
  await field.setValue('Dazu')
  // Nobody presses the button here: the clip itself starts the sending, and the text goes along.
  record()
  // The refusal has to bring both back and show the error's own words.
  sending.refuse(new Error('Bitte melde Dich neu an.'))
  await flushPromises()
  expect([field.element.value, staged()]).toEqual(['Dazu', 1])
  expect(useToast().toasts.at(-1)?.text).toBe('Bitte melde Dich neu an.')
})

it('gives back a recording that a slip has thrown away, beside the microphone or the text', async () => {
  const { composer, staged } = write()
  const takeBack = async () => {
    await useToast().toasts.at(-1)?.action?.onClick()
    await flushPromises()
  }
  // A discarded clip was never staged, so the toast's action is the only way back to it.
  composer.getComponent(TeamVoiceRecorder).props('takeClip')(CLIP, 'discard')
  await takeBack()
  expect(staged()).toBe(1)
  // Here the clip is already staged and is removed by its own button; the toast must bring it back
  // just the same.
  await composer.get('[aria-label="sprachnachricht.webm entfernen"]').trigger('click')
  expect(staged()).toBe(0)
  await takeBack()
  expect(staged()).toBe(1)
})

it('keeps a text and what is staged for each channel, and for nobody else', async () => {
  const { composer, field, staged } = write()
  const exposed = composer.vm as unknown as { stage(files: File[]): void }
  await field.setValue('An A')
  exposed.stage([new File(['x'], 'x.txt')])
  // The same composer stays mounted and only its channel changes, so it has to put away one draft
  // and take up the other.
  await composer.setProps({ channel: channelNamed('b') })
  expect([field.element.value, staged()]).toEqual(['', 0])
  await composer.setProps({ channel: channelNamed('a') })
  expect([field.element.value, staged()]).toEqual(['An A', 1])
  // The field and the files belong to the user before; another one must not find them, though the
  // channel is the same.
  await useAuthStore().finishLogin(sessionOf('other'))
  await flushPromises()
  expect(staged()).toBe(0)
  composer.unmount()
  expect(channelsWithText()).toEqual([])
})

it('keeps what a message answers and what it mentions, also over a restart: sent without, all could read the name', async () => {
  const { composer, field, send, press } = write()
  const reminder = { kind: 'document', id: '00000000-0000-4000-8000-000000000001' } as const
  const replyTo = makeMessage(1)
  await field.setValue('Schau in @1. Mahnung')
  // Written straight into the draft, as picking a mention or a reply isn't played through here.
  // Going to 'b' and back makes the composer take up the draft again.
  writeDraft('a', { picked: [{ label: '1. Mahnung', ref: reminder }], replyTo })
  await composer.setProps({ channel: channelNamed('b') })
  await composer.setProps({ channel: channelNamed('a') })

  const session = sessionOf(`user-${users}`)
  // Signing in as another and then as the same user again stands for the restart; `restoreDrafts`
  // has to finish before the press.
  await useAuthStore().finishLogin(sessionOf('other'))
  await useAuthStore().finishLogin(session)
  await restoreDrafts()
  await press()
  expect(send.mock.lastCall?.[1]).toMatchObject({
    text: `Schau in ${formatMention(reminder)}`,
    replyToId: 'm1',
  })
})

it('takes ten files, and none that is too large', async () => {
  const { composer, staged } = write()
  // `size` is a getter on the prototype, so an own property covers it and no file of 30 MB has to
  // be built.
  const file = (size: number) => Object.defineProperty(new File(['x'], 'x.txt'), 'size', { value: size })
  const exposed = composer.vm as unknown as { stage(files: File[]): void }
  // One file is too large and twelve are small: the large one takes no place, ten are staged and
  // two are left over. Each reason is told once, not once per file.
  exposed.stage([file(30_000_000), ...Array.from({ length: 12 }, () => file(1))])
  await flushPromises()
  expect(staged()).toBe(10)
  expect(
    useToast()
      .toasts.map(({ text }) => text)
      .slice(-2),
  ).toEqual(['„x.txt“ ist zu groß (höchstens 25 MB).', 'Höchstens 10 Anhänge je Nachricht.'])
})
