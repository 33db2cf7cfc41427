/*
 * Checks the names and sizes of photos, then taking and choosing them with a faked camera plugin.
 * `photos.ts` decides as it loads whether it has a shell's camera, so the shell is stubbed first
 * and the module imported afresh within each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { jpegName } from './downscalePhoto'
import { fitInto } from './fitInto'

it.each([
  ['Beleg.png', 'Beleg.jpg'],
  ['Beleg', 'Beleg.jpg'],
  ['.png', 'Foto.jpg'],
  ['Rechnung 3.2026.HEIC', 'Rechnung 3.2026.jpg'],
])('names the JPEG of %s', (name, expected) => {
  expect(jpegName(name)).toBe(expected)
})

it.each([
  [4000, 3000, { width: 2000, height: 1500 }],
  [3000, 4000, { width: 1500, height: 2000 }],
  [2000, 10, null],
  [1080, 9000, { width: 693, height: 5774 }],
  [1080, 3600, null],
])('fits %s × %s into 2000', (width, height, size) => {
  expect(fitInto(width, height, 2000)).toEqual(size)
})

describe('in the phone shell', () => {
  const takePhoto = vi.fn()
  const chooseFromGallery = vi.fn()

  beforeEach(() => {
    vi.resetModules()
    vi.stubGlobal('Capacitor', { isNativePlatform: () => true })
    vi.doMock('@capacitor/camera', () => ({ Camera: { takePhoto, chooseFromGallery } }))
    vi.stubGlobal('fetch', async () => new Response(new Blob(['photo'], { type: 'image/gif' })))
  })
  afterEach(() => vi.unstubAllGlobals())

  it('names a photo after the moment', async () => {
    takePhoto.mockResolvedValue({ webPath: 'shell://photo' })
    const photos = await import('./photos')
    expect((await photos.takePhoto())?.name).toMatch(/^Scan-\d{8}-\d{6}\.jpg$/)
    // Months count from 0, so 2 is March; single digits are padded.
    expect(photos.photoStamp(new Date(2026, 2, 5, 4, 5, 9))).toBe('20260305-040509')
  })

  // The empty result gives no file but keeps its number, as the index counts all results. The
  // pattern cuts off the 15 characters of the stamp.
  it('leaves out chosen photos without a picture, and numbers the others as they were chosen', async () => {
    chooseFromGallery.mockResolvedValue({ results: [{ webPath: 'shell://1' }, {}, { thumbnail: 'abc' }] })
    const { pickFromGallery } = await import('./photos')
    const names = (await pickFromGallery()).map((file) => file.name.replace(/^Foto-[\d-]{15}/, ''))
    expect(names).toEqual(['-1.jpg', '-3.jpg'])
  })

  it('takes a photo on Android by the call whose photo outlasts the app', async () => {
    vi.stubGlobal('Capacitor', { isNativePlatform: () => true, getPlatform: () => 'android' })
    const getPhoto = vi.fn().mockResolvedValue({ webPath: 'shell://photo' })
    // This fake has no `takePhoto`, so the test fails if Android takes the usual way.
    vi.doMock('@capacitor/camera', () => ({
      Camera: { getPhoto },
      CameraResultType: { Uri: 'uri' },
      CameraSource: { Camera: 'CAMERA' },
    }))
    const photos = await import('./photos')
    expect(await photos.takePhoto()).toBeInstanceOf(File)
    expect(getPhoto).toHaveBeenCalledWith(
      expect.objectContaining({ source: 'CAMERA', width: photos.PHOTO_MAX_SIDE, correctOrientation: true }),
    )
  })

  it('tells a cancelled photo from a broken camera', async () => {
    const { takePhoto: take } = await import('./photos')
    takePhoto.mockRejectedValueOnce(new Error('User Cancelled photos app'))
    expect(await take()).toBeNull()
    takePhoto.mockRejectedValueOnce(new Error('camera in use'))
    await expect(take()).rejects.toThrow('camera in use')
  })
})
