import type { Page, Route } from '@playwright/test'
import type { VoiceStatus } from '@vandrel/shared/wire/voice'
import { findChromium } from '../../scripts/chromium.mjs'
import { expect } from '../testing/fixtures'

/** Chromium's own test microphone, which beeps. Without the service worker, so that answers can be played. */
export const WITH_MICROPHONE = {
  serviceWorkers: 'block' as const,
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
}

export const RUNTIME_FILES = /\/assets\/model-runtime\//
export const MODEL_HUB = 'https://huggingface.co/**'

interface Devices {
  tracks: MediaStreamTrack[]
  refusesMicrophone: boolean
  /** How often the browser's recognizer was started. */
  recognitions: number
  /** What the device's voice has said. */
  spoken: string[]
}

declare global {
  var devices: Devices
}

/** Watches the microphone, and stands in for recognizer and voice, which this browser has without a service. */
export async function watchDevices(page: Page) {
  await page.addInitScript(() => {
    window.devices = { tracks: [], refusesMicrophone: false, recognitions: 0, spoken: [] }

    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async () => {
      if (devices.refusesMicrophone) throw new DOMException('Permission denied', 'NotAllowedError')
      const stream = await open({ audio: { echoCancellation: false, noiseSuppression: false } }) // a beep is noise
      devices.tracks.push(...stream.getTracks())
      return stream
    }

    class Recognizer {
      onresult?: (event: object) => void
      onend?: () => void
      start() {
        devices.recognitions++
        setTimeout(() => this.onresult?.({ results: [[{ transcript: 'vom Browser gehört' }]] }))
      }
      stop = () => this.onend?.()
      abort = this.stop
    }
    Object.assign(window, { SpeechRecognition: Recognizer })

    speechSynthesis.speak = (utterance) => {
      devices.spoken.push(utterance.text)
      setTimeout(() => utterance.dispatchEvent(new Event('end')))
    }
  })

  const liveTracks = () =>
    page.evaluate(() => devices.tracks.filter(({ readyState }) => readyState === 'live').length)

  return {
    expectMicrophone: (state: 'on' | 'off') => expect.poll(liveTracks).toBe(state === 'on' ? 1 : 0),
    refuseMicrophone: (refuses: boolean) =>
      page.evaluate((value) => (devices.refusesMicrophone = value), refuses),
    recognitions: () => page.evaluate(() => devices.recognitions),
    spoken: () => page.evaluate(() => devices.spoken.join(' ')),
  }
}

/** A server that transcribes. Each recording waits until the test says what was heard in it. */
export async function playServerEars(page: Page) {
  const status: VoiceStatus = { transcribe: { server: true }, tts: { server: false } }
  const recordings: Route[] = []
  await page.route('**/api/voice/status', (route) => route.fulfill({ json: status }))
  await page.route('**/api/transcribe', (route) => void recordings.push(route))

  return {
    async hear(text: string) {
      await expect.poll(() => recordings.length).toBeGreaterThan(0)
      await recordings.shift()!.fulfill({ json: { text } })
    },
  }
}

/** No model can be fetched here, so the real workers are given a runtime that pretends to run one. */
export const playRuntime = (page: Page) =>
  page.context().route(RUNTIME_FILES, (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: `
        export const env = { backends: { onnx: { wasm: { wasmPaths: { mjs: 'a.mjs', wasm: 'a.wasm' } } } } }
        export class InterruptableStoppingCriteria {}
        export class TextStreamer { constructor(_, options) { this.put = options.callback_function } }
        export async function pipeline(task, model) {
          await (await caches.open(env.cacheKey)).put('https://hub.example/' + model + '/model.onnx', new Response())
          if (task === 'text-generation') return async (_, { streamer }) => streamer.put('Beim Ablegen.')
          return async (audio) => ({ text: audio.length > 16000 ? 'auf dem Gerät gehört' : 'zu kurz' })
        }`,
    }),
  )
