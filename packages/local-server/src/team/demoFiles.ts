/*
 * Makes the two files that the demo chat attaches: a drawn photo of a delivery note and a
 * synthetic voice recording. Both are computed in memory and returned as complete buffers, a JPEG
 * and a WAV. Neither uses chance, so the shapes and sounds come from the same formulas on each
 * run.
 */
import { createCanvas } from '@napi-rs/canvas'
import '../demo/drawPage' // brings the typefaces

const ROWS = [
  ['6 Stk', 'Eiche Massivholzplatte 27 mm'],
  ['4 Stk', 'Multiplex Birke 18 mm'],
  ['3 Rl', 'Kantenumleimer Eiche 24 mm'],
  ['2 Geb', 'Hartwachsöl matt'],
] as const

/** A delivery note on the workbench, as somebody would snap it. */
export function deliveryNotePhoto(): Buffer {
  const [width, height] = [1200, 1500]
  const canvas = createCanvas(width, height)
  const pen = canvas.getContext('2d')

  // Five planks start 250 apart and are 248 wide, which leaves a joint of 2 between them. They
  // reach from -30 to 1218 and so cover the full width.
  for (let plank = 0; plank < 5; plank += 1) {
    // The lightness runs from 52 to 56 percent over the five planks.
    const shade = 52 + ((plank * 37) % 9)
    pen.fillStyle = `hsl(30 38% ${shade}%)`
    pen.fillRect(plank * 250 - 30, 0, 248, height)
    pen.strokeStyle = 'hsl(28 40% 42% / 0.35)'
    for (let grain = 0; grain < 9; grain += 1) {
      const x = plank * 250 + grain * 27
      pen.beginPath()
      pen.moveTo(x, 0)
      pen.bezierCurveTo(x + 14, height / 3, x - 18, height / 1.6, x + 6, height)
      pen.stroke()
    }
  }

  // The origin moves to the middle before the turn, so the sheet tilts about its own centre. All
  // positions from here on count from there, which is why many are negative.
  pen.translate(width / 2, height / 2)
  pen.rotate(-0.045)
  pen.shadowColor = 'rgb(0 0 0 / 0.45)'
  pen.shadowBlur = 40
  pen.shadowOffsetY = 18
  pen.fillStyle = '#f6f4ec'
  pen.fillRect(-430, -600, 860, 1200)
  // Without this, every letter and line that follows would cast a shadow too.
  pen.shadowColor = 'transparent'

  // The colour stays set after the call, and the thin lines drawn with fillRect take it over from
  // the text before them.
  const write = (
    text: string,
    x: number,
    y: number,
    size: number,
    face = 'PaperRegular',
    color = '#23262b',
  ) => {
    pen.font = `${size}px ${face}`
    pen.fillStyle = color
    pen.fillText(text, x, y)
  }
  write('Brandner Holzhandel GmbH', -370, -510, 40, 'PaperBold', '#1f5a3d')
  write('Sägewerkstraße 14, 74072 Heilbronn', -370, -468, 24)
  write('Lieferschein 40871', -370, -350, 46, 'PaperBold')
  write('Tischlerei Kessler · Küche Hofer', -370, -300, 28)
  pen.fillRect(-370, -250, 740, 2)
  ROWS.forEach(([count, what], at) => {
    write(count, -370, -190 + at * 70, 28)
    write(what, -230, -190 + at * 70, 28)
    pen.fillRect(-370, -165 + at * 70, 740, 1)
  })
  write('Ware vollständig erhalten:', -370, 330, 26)
  pen.strokeStyle = '#2a4fa8'
  pen.lineWidth = 5
  pen.beginPath()
  pen.moveTo(-20, 330)
  pen.bezierCurveTo(40, 230, 60, 400, 120, 300)
  pen.bezierCurveTo(150, 250, 170, 380, 300, 290)
  pen.stroke()

  return canvas.encodeSync('jpeg', 78)
}

const SAMPLE_RATE = 8000

/** A murmur in syllables: nobody can be recorded here, but a voice message has to sound like one. */
export function murmur(seconds: number): Buffer {
  // One byte for each sample: 9 seconds take 72000 bytes.
  const samples = Buffer.alloc(SAMPLE_RATE * seconds)
  let phase = 0
  for (let at = 0; at < samples.length; at += 1) {
    const time = at / SAMPLE_RATE
    const pitch = 118 + 22 * Math.sin(time * 2.1) + 9 * Math.sin(time * 7.3)
    // The phase is summed step by step because the pitch keeps changing, between 87 and 149 Hz.
    // Computing it from time and the current pitch alone would make it jump.
    phase += (2 * Math.PI * pitch) / SAMPLE_RATE
    // The lower bound of 0 comes before the power, since a negative number to the power of 0.7 is
    // NaN. It also makes the silence between syllables.
    const syllable = Math.max(0, Math.sin(time * 13 + 2 * Math.sin(time * 1.7))) ** 0.7
    const breath = Math.sin(time * 1.4) > -0.75 ? 1 : 0
    const tone = Math.sin(phase) + 0.6 * Math.sin(2 * phase) + 0.45 * Math.sin(5 * phase) * Math.sin(time * 9)
    // Samples of 8 bits are unsigned, with silence at 128. The tone stays within 2.05 either way,
    // so the values lie between 50 and 206 and can't wrap around.
    samples[at] = 128 + Math.round(38 * tone * syllable * breath)
  }
  const header = Buffer.alloc(44)
  header.write('RIFF', 0)
  // The RIFF size leaves out the first 8 bytes: 44 - 8 = 36, plus the samples.
  header.writeUInt32LE(36 + samples.length, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20) // plain samples
  header.writeUInt16LE(1, 22) // one channel
  header.writeUInt32LE(SAMPLE_RATE, 24)
  // Bytes per second equal samples per second, as one channel of 8 bits takes one byte each time.
  header.writeUInt32LE(SAMPLE_RATE, 28)
  header.writeUInt16LE(1, 32)
  header.writeUInt16LE(8, 34)
  header.write('data', 36)
  header.writeUInt32LE(samples.length, 40)
  return Buffer.concat([header, samples])
}
