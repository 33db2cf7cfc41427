/*
 * Mounts the real component and checks its visible text, its link, its source button, and how
 * little it parses again when the text grows.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { parseMarkdownLite } from './markdownLite'
import MarkdownLite from './MarkdownLite.vue'

// With spy the real parser still runs, while its calls are recorded.
vi.mock('./markdownLite', { spy: true })

it('shows tags as text, opens links apart from the app, and tells which source was pressed', async () => {
  const wrapper = mount(MarkdownLite, { props: { text: '<b>x</b> [Amt](https://amt.example)[2]' } })
  expect(wrapper.text()).toBe('<b>x</b> Amt2')
  expect(wrapper.get('a').attributes()).toMatchObject({ target: '_blank', rel: 'noopener noreferrer' })
  await wrapper.get('[aria-label="Quelle 2 ansehen"]').trigger('click')
  expect(wrapper.emitted('cite')).toEqual([[2]])
})

it('reads only the last section anew when a word streams in', async () => {
  const wrapper = mount(MarkdownLite, { props: { text: 'Eins\n\n- zwei\n\nDrei' } })
  // Forgets the calls of the first drawing, so that only those caused by the longer text are
  // compared.
  vi.mocked(parseMarkdownLite).mockClear()
  await wrapper.setProps({ text: 'Eins\n\n- zwei\n\nDrei vier' })
  expect(vi.mocked(parseMarkdownLite).mock.calls).toEqual([['Drei vier']])
})
