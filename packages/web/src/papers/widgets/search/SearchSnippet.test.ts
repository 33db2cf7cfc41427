/*
 * Mounts SearchSnippet with mixed markup: only the bare MARK pair may become an element, while the
 * image and the mark with an attribute come out as text.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import SearchSnippet from './SearchSnippet.vue'

it('marks what was found and shows every other tag as text', () => {
  const snippet = '<MARK>Eiche</MARK> &amp; <img src=x onerror=alert(1)> <mark onclick="x()">'
  const shown = mount(SearchSnippet, { props: { snippet } })

  expect(shown.findAll('p *').map((element) => element.html())).toEqual(['<mark>Eiche</mark>'])
  expect(shown.text()).toBe('Eiche & <img src=x onerror=alert(1)> <mark onclick="x()">')
})
