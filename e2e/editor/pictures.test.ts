/*
 * Pastes three generated pictures into an empty document and checks the format and size in which
 * the editor holds each. Every round waits for its own picture before the next one is pasted.
 */
import { expect, test } from '../testing/fixtures'

test('keeps a small PNG as it is, and makes a JPEG of at most 1600 pixels of any other picture', async ({
  page,
  signIn,
}) => {
  await signIn('owner', '/dokumente')
  await page.getByRole('button', { name: /^Leeres Dokument/ }).click()
  const text = page.locator('.ed-prose[contenteditable=true]')

  // 4000×3000 is scaled by 0.4 to 1600×1200. The small WebP changes its format but not its size.
  for (const [type, width, height, stored] of [
    ['image/png', 1200, 800, 'data:image/png 1200×800'],
    ['image/jpeg', 4000, 3000, 'data:image/jpeg 1600×1200'],
    ['image/webp', 200, 200, 'data:image/jpeg 200×200'],
  ] as const) {
    await text.evaluate(
      async (prose, picture) => {
        const canvas = new OffscreenCanvas(picture.width, picture.height)
        canvas.getContext('2d')!.fillRect(0, 0, 50, 50)
        const clipboardData = new DataTransfer()
        clipboardData.items.add(
          new File([await canvas.convertToBlob(picture)], `${picture.width}.bild`, picture),
        )
        prose.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
      },
      { type, width, height },
    )
    // The width in the file name becomes the picture's name. It must match exactly, as "200" is
    // also part of "1200".
    const shown = text.getByRole('img', { name: String(width), exact: true })
    await expect
      .poll(() =>
        shown.evaluate(
          (img: HTMLImageElement) => `${img.src.split(';')[0]} ${img.naturalWidth}×${img.naturalHeight}`,
        ),
      )
      .toBe(stored)
  }
})
