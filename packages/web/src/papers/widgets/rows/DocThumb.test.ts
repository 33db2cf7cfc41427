/*
 * Mounts DocThumb with a picture service that answers only when the test calls `sendPicture`, so a
 * test decides whether the picture comes before or after the document changes. Both tests end on a
 * 'befund', for which the lock has to stand in place of the image. Stubbed globals are taken back
 * after each test.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { configureThumbServices, type ThumbDocument } from '@/stores/documents/thumbnails'
import { putAllInSight } from '@/testing/inSight'
import DocThumb from './DocThumb.vue'

const letter: ThumbDocument = { id: 'letter', docType: 'brief', mime: 'application/pdf' }
const finding: ThumbDocument = { ...letter, id: 'finding', docType: 'befund' }

/** The server's pictures, sent when the test says so. */
let sendPicture: () => void

beforeEach(() => {
  putAllInSight()
  configureThumbServices({
    // `sendPicture` is set only once a picture is asked for, so a test has to mount the component
    // before calling it.
    fetchThumb: () => new Promise((resolve) => (sendPicture = () => resolve(new Blob()))),
    objectUrl: () => 'blob:picture',
  })
})
afterEach(() => vi.unstubAllGlobals())

const show = (doc: ThumbDocument) => mount(DocThumb, { props: { doc } })
const lock = '[aria-label="Vertraulich – kein Vorschaubild"]'

it('takes the picture away as soon as the document is known to be confidential', async () => {
  const thumb = show(letter)
  sendPicture()
  await flushPromises()
  expect(thumb.find('img').exists()).toBe(true)

  await thumb.setProps({ doc: { ...letter, docType: 'befund' } })
  expect(thumb.find('img').exists()).toBe(false)
  expect(thumb.find(lock).exists()).toBe(true)
})

it('never shows the late picture of one document on another', async () => {
  const thumb = show({ ...letter, id: 'slow' })
  await thumb.setProps({ doc: finding })
  sendPicture()
  await flushPromises()
  expect(thumb.find('img').exists()).toBe(false)
  expect(thumb.find(lock).exists()).toBe(true)
})
