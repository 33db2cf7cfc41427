/*
 * Mounts the preview of a shared link and checks two things: which element shows each type of
 * file, and when the preview reports itself as outdated. Every request goes to a stubbed `fetch`
 * whose status and `Content-Disposition` the test sets, so a change of that header plays the part
 * of a new version.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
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

const answer = (status: number, fileName: string) => async () =>
  new Response('', { status, headers: { 'Content-Disposition': fileName } })
beforeEach(() => void vi.stubGlobal('fetch', answer(200, 'Plan A.pdf')))

// Types that can carry script get an `img` or a frame with an empty `sandbox`, and no button to
// open them large. An unknown type (null) is treated the same way, and upper case or a charset in
// the type makes no difference.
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

// A 502 says nothing about the file, so it must not count as withdrawn the way a 404 does.
it.each([
  ['still the same', [200, 'Plan A.pdf'], 0],
  ['withdrawn', [404, ''], 1],
  ['replaced by a new version', [200, 'Plan B.pdf'], 1],
  ['out of reach', [502, ''], 0],
] as const)('asks on return for a file that is %s', async (_, [status, name], times) => {
  const link = { ...LINK, mime: 'image/jpeg' }
  const preview = mount(LinkPreview, { props: { token: 'abc', session: null, link } })
  await flushPromises()

  vi.stubGlobal('fetch', answer(status, name))
  const visibility = vi.spyOn(document, 'visibilityState', 'get')
  for (const state of ['hidden', 'visible'] as const) {
    visibility.mockReturnValue(state)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  await flushPromises()
  expect(preview.emitted('outdated')?.length ?? 0).toBe(times)
  // The next row sends its events to the same `document`, where a preview left mounted could still
  // hear them.
  preview.unmount()
})
