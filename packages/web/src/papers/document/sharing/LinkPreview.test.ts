import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import LinkPreview from './LinkPreview.vue'

const LINK = {
  title: 'Plan',
  companyName: 'Kessler',
  recipientLabel: 'Hofer',
  expiresAt: '2026-03-05T10:00:00Z',
  canUpload: false,
  canDownload: false,
  watermark: false,
}

it.each([
  ['application/pdf', 'iframe:not([sandbox])', true],
  ['image/jpeg', 'img', true],
  ['text/plain', 'iframe[sandbox=""]', true],
  ['image/svg+xml', 'img', false],
  ['TEXT/HTML; charset=utf-8', 'iframe[sandbox=""]', false],
  ['application/xml', 'iframe[sandbox=""]', false],
  [null, 'iframe[sandbox=""]', false],
])('shows %s so that nothing of it runs in our origin', (mime, element, opensLarge) => {
  const preview = mount(LinkPreview, { props: { token: 'abc', session: 'open', link: { ...LINK, mime } } })
  expect(preview.get(element).attributes()).toMatchObject({
    src: expect.stringContaining('/api/s/abc/file?session=open'),
    referrerpolicy: 'no-referrer',
  })
  expect(preview.text()).toBe(opensLarge ? 'Groß öffnen' : '')
})
