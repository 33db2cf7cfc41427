/*
 * Runs the scanner's `analyzeFrame` over a folder of photos and compares the corners it finds with
 * the expected ones. The browser only decodes and shrinks each photo; the search itself runs in
 * Node on the returned pixels. Photos without an outline and outlines too far off are counted
 * apart.
 */
import { chromium } from '@playwright/test'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { analyzeFrame } from '../packages/web/src/papers/scanner/image/findSheet'
import { distance, mapQuad, type Point, type Quad } from '../packages/web/src/papers/scanner/image/quad'
import { findChromium } from '../scripts/chromium.mjs'
import { realPapers, type Measurement } from './measurement'

/** As the scanner decodes a photo before it looks for the sheet. */
const SEARCH_SIDE = 640
/** How far a corner may lie beside the true one, in shares of the picture's diagonal. */
const TOLERANCE = 0.02

/** Whether the scanner finds the sheets on real photos; `expected.json` beside them gives their true corners. */
export default async function measureOutlines(): Promise<Measurement[]> {
  const folder = realPapers('scanner')
  if (!folder) return []
  const photos = JSON.parse(readFileSync(join(folder, 'expected.json'), 'utf8')) as Record<
    string,
    { quad: Quad }
  >
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage()
  let [found, wrong] = [0, 0]
  for (const [name, { quad }] of Object.entries(photos)) {
    const photo = readFileSync(join(folder, name)).toString('base64')
    const { width, height, pixels } = await page.evaluate(
      async ({ photo, side }) => {
        const file = await (await fetch(`data:image/jpeg;base64,${photo}`)).blob()
        const bitmap = await createImageBitmap(file, { imageOrientation: 'from-image' })
        // Brings the longer side down to 640 but never enlarges: 4000 × 3000 becomes 640 × 480.
        const scale = Math.min(1, side / Math.max(bitmap.width, bitmap.height))
        const [width, height] = [Math.round(bitmap.width * scale), Math.round(bitmap.height * scale)]
        const context = new OffscreenCanvas(width, height).getContext('2d')!
        context.drawImage(bitmap, 0, 0, width, height)
        return { width, height, pixels: [...context.getImageData(0, 0, width, height).data] }
      },
      { photo, side: SEARCH_SIDE },
    )
    const outline = analyzeFrame({ data: Uint8ClampedArray.from(pixels), width, height }).quad
    if (!outline) continue
    const inPixels = ({ x, y }: Point) => ({ x: x * width, y: y * height })
    // Corners come as shares of width and height, so they are turned into pixels before distances
    // are taken. They are paired by index, so both quads must list them in the same order.
    const misses = mapQuad(outline, inPixels).map((corner, index) => distance(corner, inPixels(quad[index]!)))
    found += 1
    // The worst corner decides. At 640 × 480 the diagonal is 800 pixels, so one corner more than
    // 16 pixels off makes the outline wrong.
    if (Math.max(...misses) > TOLERANCE * Math.hypot(width, height)) wrong += 1
  }
  await browser.close()

  const count = Object.keys(photos).length
  return [
    {
      what: `Sheets without an outline, of ${count} photos`,
      value: count - found,
      unit: '',
      limit: count / 4,
    },
    { what: 'Wrong outlines', value: wrong, unit: '', limit: 0 },
  ]
}
