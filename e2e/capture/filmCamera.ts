import type { Page } from '@playwright/test'

interface FilmOptions {
  /** Of the preview. */
  width?: number
  height?: number
  /** A still photo is this many times as wide and as high as the preview. */
  stillScale?: number
}

/** What lies on the desk: the page with this number, or nothing. */
type Sheet = number | null

declare global {
  interface Window {
    film: { show: (sheet: Sheet) => void; photo: (sheet: Sheet) => Promise<Blob>; isRunning: () => boolean }
  }
}

/**
 * Gives the page a camera that films a sheet of paper on a dark desk, page 1 at first. Call it before the page is
 * opened. With `refused` the user denies the camera; `photo` still makes pictures for the gallery.
 */
export async function filmCamera(
  page: Page,
  { refused = false, ...options }: FilmOptions & { refused?: boolean } = {},
) {
  const film = { width: 960, height: 1280, stillScale: 1.5, ...options, refused }
  // Benches are compiled with a helper that keeps the names of functions; the page has none.
  await page.addInitScript(`{ const __name = (named) => named; (${installFilm})(${JSON.stringify(film)}) }`)

  return {
    /** Lays another page on the desk, far enough from the one before that the scanner shoots again; null clears it. */
    show: (sheet: Sheet) => page.evaluate((sheet) => window.film.show(sheet), sheet),
    isRunning: () => page.evaluate(() => window.film.isRunning()),
    /** A photo of a page on the desk, as `setFiles` of a file chooser takes it. */
    async photo(sheet: number) {
      const bytes = await page.evaluate(
        async (sheet) => [...new Uint8Array(await (await window.film.photo(sheet)).arrayBuffer())],
        sheet,
      )
      return { name: `Foto-${sheet}.jpg`, mimeType: 'image/jpeg', buffer: Buffer.from(bytes) }
    },
  }
}

/** Runs in the page, so it can use nothing else of this file. */
function installFilm({ width, height, stillScale, refused }: Required<FilmOptions> & { refused: boolean }) {
  const tracks: MediaStreamTrack[] = []
  const stills = new Map<Sheet, Promise<Blob>>()
  let shown: Sheet = 1

  function draw(pen: OffscreenCanvasRenderingContext2D | CanvasRenderingContext2D, sheet: Sheet) {
    const { width, height } = pen.canvas
    pen.reset()
    pen.fillStyle = '#4a3a2c'
    pen.fillRect(0, 0, width, height)
    if (sheet === null) return

    // From here on in millimetres of the sheet. Odd pages lie askew to the left, even ones to the right.
    const side = sheet % 2 === 0 ? 1 : -1
    const scale = Math.min((0.66 * width) / 210, (0.7 * height) / 297)
    pen.translate(width / 2 + side * 20 * scale, height / 2 + side * 10 * scale)
    pen.rotate(side * 0.05)
    pen.scale(scale, scale)
    pen.translate(-105, -148.5)
    pen.fillStyle = '#e9e5da'
    pen.fillRect(0, 0, 210, 297)
    pen.fillStyle = '#1d2330'
    pen.font = 'bold 11px sans-serif'
    pen.fillText(`Lieferschein, Seite ${sheet}`, 22, 42)
    pen.font = '6px sans-serif'
    for (let row = 1; row <= 14; row++) {
      pen.fillText(`${row}   Topfscharnier 110°, gedämpft`, 22, 58 + row * 14)
      pen.fillText(`${row * sheet} Stk`, 168, 58 + row * 14)
    }
  }

  function photo(sheet: Sheet) {
    if (!stills.has(sheet)) {
      const canvas = new OffscreenCanvas(width * stillScale, height * stillScale)
      draw(canvas.getContext('2d')!, sheet)
      stills.set(sheet, canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 }))
    }
    return stills.get(sheet)!
  }

  async function getUserMedia() {
    if (refused) throw new DOMException('Permission denied', 'NotAllowedError')
    const canvas = Object.assign(document.createElement('canvas'), { width, height })
    const pen = canvas.getContext('2d')!
    const stream = canvas.captureStream()
    tracks.push(...stream.getTracks())
    // A canvas sends a frame only when it is drawn on.
    const timer = setInterval(() => (stream.active ? draw(pen, shown) : clearInterval(timer)), 100)
    return stream
  }

  class StillCamera {
    async getPhotoCapabilities() {
      return {}
    }
    takePhoto() {
      return photo(shown)
    }
  }

  if (!navigator.mediaDevices) return // a blank page
  Object.assign(navigator.mediaDevices, { getUserMedia })
  Object.assign(window, { ImageCapture: StillCamera })
  window.film = {
    show: (sheet) => (shown = sheet),
    photo,
    isRunning: () => tracks.some(({ readyState }) => readyState === 'live'),
  }
}
