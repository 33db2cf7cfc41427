import { flushPromises, mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { acceptConfirm, cancelConfirm } from '@/stores/confirm'
import TeamPendingItem from './TeamPendingItem.vue'

it('lets go of a message that could not be sent only after a yes', async () => {
  const item = { clientId: 'm1', status: 'failed', text: 'Der Riss im Türblatt', files: [] }
  const message = mount(TeamPendingItem, { props: { item: item as never } })
  const discard = message.findAll('button').find((button) => button.text() === 'Verwerfen')!
  for (const answer of [cancelConfirm, acceptConfirm]) {
    expect(message.emitted('discard')).toBeUndefined()
    await discard.trigger('click')
    void answer()
    await flushPromises()
  }
  expect(message.emitted('discard')).toEqual([['m1']])
})
