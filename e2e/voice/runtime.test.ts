/*
 * Runs the real model runtime in the browser with the service worker switched on, while requests
 * to the model hub are first aborted and then answered with useless weights. Both failures have to
 * reach the user as different messages, and the retry has to work without a reload. At the end the
 * cache may hold only the runtime's own files.
 */
import { expect, test } from '../testing/fixtures'
import { MODEL_HUB, RUNTIME_FILES, WITH_MICROPHONE } from './devices'

// The later key wins over the one spread in before it.
test.use({ ...WITH_MICROPHONE, serviceWorkers: 'allow' })

/** The least that the runtime accepts of a model's descriptions, all in one. */
const CONFIG = {
  model_type: 'whisper',
  is_encoder_decoder: true,
  feature_extractor_type: 'WhisperFeatureExtractor',
  feature_size: 80,
  n_fft: 400,
  sampling_rate: 16_000,
  model: { type: 'BPE', vocab: {}, merges: [] },
  added_tokens: [],
  normalizer: null,
  pre_tokenizer: null,
  post_processor: null,
  decoder: null,
}

test('the real runtime comes from our own files, and a failed download can be tried again', async ({
  page,
  context,
  signIn,
  baseURL,
}) => {
  const hosts = new Set<string>()
  context.on('request', (request) => hosts.add(new URL(request.url()).origin))
  await context.route(MODEL_HUB, (route) => route.abort())
  await page.addInitScript(() => {
    // Notes the runtime's own words, which the user never sees.
    window.Worker = class extends Worker {
      constructor(...args: ConstructorParameters<typeof Worker>) {
        super(...args)
        // A listener of its own, so the page's handlers still get each message.
        this.addEventListener('message', ({ data }) => data.type === 'error' && (window.name = data.message))
      }
    }
  })
  await signIn('member', '/erfassen')
  // Until the service worker controls the page, requests go past it.
  await page.waitForFunction(() => navigator.serviceWorker.controller, null, { timeout: 90_000 })
  const keptFiles = () =>
    page.evaluate(async () =>
      (await (await caches.open('zandro-model-runtime')).keys()).map(({ url }) => url),
    )
  // Cuts off the path and anything from # on: "/a/b/x.js#1" becomes "x.js". Sorted, as the files
  // may arrive in any order.
  const keptNames = async () => (await keptFiles()).map((url) => url.replace(/^.*\/|#.*$/g, '')).sort()
  expect(await keptFiles()).toEqual([])

  await page.getByRole('button', { name: 'Sprachnotiz' }).click()
  await page.getByRole('button', { name: 'Ja, herunterladen' }).click()
  const failure = page.getByRole('dialog').getByRole('alert')
  await expect(failure).toHaveText(/Das Modell ließ sich nicht laden: Der Download ist nicht durchgekommen/)

  // Weights that are no model get as far as the WebAssembly code, which refuses them.
  await context.route(MODEL_HUB, (route) =>
    route.fulfill({
      headers: { 'Access-Control-Allow-Origin': '*' },
      ...(route.request().url().endsWith('.json') ? { json: CONFIG } : { body: 'no model' }),
    }),
  )
  await page.getByRole('button', { name: 'Nochmal versuchen' }).click()
  await expect(failure).toHaveText(/Das Modell läuft auf diesem Gerät gerade nicht/, { timeout: 60_000 })
  expect(await page.evaluate(() => window.name)).toContain('protobuf parsing failed')
  await expect
    .poll(keptNames, { timeout: 60_000 })
    .toEqual([
      'ort-wasm-simd-threaded.asyncify.mjs',
      'ort-wasm-simd-threaded.asyncify.wasm',
      'transformers.min.js',
    ])
  for (const url of await keptFiles()) expect(url).toMatch(RUNTIME_FILES)
  // Aborted requests are noted too, so a try at any third host would show up here.
  expect([...hosts].sort()).toEqual([baseURL, new URL(MODEL_HUB).origin])
})
