/*
 * Mounts the component with competing props and checks which one wins: loading goes before an
 * error, an error before emptiness, and the slot's content comes when none of them holds. The last
 * case follows the focus through a retry.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { ApiError } from '@/api/errors'
import EAsyncState from './EAsyncState.vue'

const shown = (props: InstanceType<typeof EAsyncState>['$props']) =>
  mount(EAsyncState, { props, slots: { default: 'Inhalt' } }).text()

it.each([
  ['loading before an error', { loading: true, error: 'Kaputt' }, 'Lädt …'],
  ['an error before emptiness', { error: true, empty: true }, 'Das hat gerade nicht geklappt.'],
  [
    'the text of a failure',
    { error: new ApiError(404, 'http_404', 'Das gibt es nicht.') },
    'Das gibt es nicht.',
  ],
  ['emptiness when there is no error', { error: '', empty: true }, 'Hier ist noch nichts.'],
  ['the content', { error: false }, 'Inhalt'],
])('shows %s', (_case, props, text) => {
  expect(shown(props)).toContain(text)
})

it('leads the focus to where the data comes after a retry', async () => {
  // The component has to stand in the document, since an element outside it can't take the focus.
  const state = mount(EAsyncState, {
    attachTo: document.body,
    props: { error: 'Kaputt', onRetry: () => state.setProps({ error: null, loading: true }) },
  })
  await state.get('button').trigger('click')
  await state.vm.$nextTick()
  expect(document.activeElement).toBe(state.element)
  state.unmount()
})
