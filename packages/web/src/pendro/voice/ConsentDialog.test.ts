/*
 * Mounts the dialog, plays a step back in the browser and expects null as its answer.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import ConsentDialog from './ConsentDialog.vue'

it('goes unanswered when the user goes back in the browser: no screen takes it along', async () => {
  const model = { id: 'small', label: 'Schnell', mb: 80 }
  const dialog = mount(ConsentDialog, {
    props: { model: model as never, fallback: true },
    global: { plugins: [iconPlugin] },
  })
  await flushPromises()
  window.dispatchEvent(new PopStateEvent('popstate'))
  // The whole list is compared, so a second `done` by then would fail too.
  await vi.waitFor(() => expect(dialog.emitted('done')).toEqual([[null]]))
  dialog.unmount()
})
