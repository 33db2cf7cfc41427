/*
 * Mounts a message that failed to send and presses its buttons, to check that nothing is discarded
 * without consent and that files are handed to the share sheet singly.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { acceptConfirm, cancelConfirm } from '@/stores/confirm'
import TeamPendingItem from './TeamPendingItem.vue'

it('lets go of a message that could not be sent only after a yes', async () => {
  const item = { clientId: 'm1', status: 'failed', text: 'Der Riss im Türblatt', files: [] }
  const message = mount(TeamPendingItem, { props: { item: item as never } })
  const discard = message.findAll('button').find((button) => button.text() === 'Verwerfen')!
  for (const answer of [cancelConfirm, acceptConfirm]) {
    // Runs before each press: in the second round it proves that the cancelled question has
    // discarded nothing.
    expect(message.emitted('discard')).toBeUndefined()
    await discard.trigger('click')
    // The click has opened the question and its handler still waits; the answer settles it, and
    // flushing lets the handler finish before the next check.
    void answer()
    await flushPromises()
  }
  expect(message.emitted('discard')).toEqual([['m1']])
})

it('saves one file of a message without a channel with each press: a phone drops the others', async () => {
  const share = vi.fn(async (_: { files: File[] }) => {})
  // Together with the media query that matches everything, this leads saving to the share sheet,
  // whose calls are recorded.
  vi.stubGlobal('navigator', { share, canShare: () => true })
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  // Registered before the checks, so the stubs are taken away even when one of them fails.
  onTestFinished(() => void vi.unstubAllGlobals())
  const files = ['tuer.heic', 'wand.heic'].map((name) => ({
    ...{ key: name, name, mime: 'image/heic', kind: 'file', size: 1 },
    data: new ArrayBuffer(1),
  }))
  const item = { clientId: 'm1', status: 'failed', text: '', files }
  const message = mount(TeamPendingItem, { props: { item: item as never, isStranded: true } })
  const saving = message.findAll('button').filter((button) => button.text().includes('speichern'))
  for (const button of saving) await button.trigger('click')
  expect(share.mock.calls.map(([shared]) => shared.files.map(({ name }) => name))).toEqual([
    ['tuer.heic'],
    ['wand.heic'],
  ])
})
