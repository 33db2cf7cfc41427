import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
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

it('asks on return whether the link was withdrawn meanwhile', async () => {
  const link = { ...LINK, mime: 'image/jpeg' }
  const preview = mount(LinkPreview, { props: { token: 'abc', session: null, link } })
  const visibility = vi.spyOn(document, 'visibilityState', 'get')
  for (const status of [200, 404]) {
    vi.stubGlobal('fetch', async () => new Response('', { status }))
    for (const state of ['hidden', 'visible'] as const) {
      visibility.mockReturnValue(state)
      document.dispatchEvent(new Event('visibilitychange'))
    }
    await flushPromises()
    expect(preview.emitted('refused')?.length ?? 0).toBe(status === 404 ? 1 : 0)
  }
})
