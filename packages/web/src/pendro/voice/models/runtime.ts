/* The machine-learning runtime, for the two workers only. */

import type * as Transformers from '@huggingface/transformers'
import { MODEL_CACHE } from './modelCache'

export type Runtime = Pick<typeof Transformers, 'pipeline' | 'TextStreamer' | 'InterruptableStoppingCriteria'>

/** Where the build has put the runtime's files: see `build/modelRuntime.ts`. */
declare const __MODEL_RUNTIME_FOLDER__: string

let instances = 0

/**
 * Gives a new instance of the runtime. One that has failed to set a model up refuses every later one, and a browser
 * remembers a failed import, so each try takes the same files under another fragment.
 */
export async function openRuntime(): Promise<Runtime> {
  const instance = ++instances
  const ownFile = (name: string) => new URL(__MODEL_RUNTIME_FOLDER__ + name, import.meta.url).href
  const runtime: typeof Transformers = await import(
    /* @vite-ignore */ `${ownFile('transformers.min.js')}#${instance}`
  )

  const { env } = runtime
  env.allowLocalModels = false
  env.cacheKey = MODEL_CACHE
  env.useWasmCache = false // the service worker keeps the runtime's own files

  // It has chosen the WebAssembly build that suits this browser, but would fetch it from a stranger's server.
  const wasm = env.backends.onnx.wasm!
  const chosen = wasm.wasmPaths as { mjs: string; wasm: string }
  const ownCopyOf = (address: string) => ownFile(address.slice(address.lastIndexOf('/') + 1))
  wasm.wasmPaths = { mjs: `${ownCopyOf(chosen.mjs)}#${instance}`, wasm: ownCopyOf(chosen.wasm) }
  return runtime
}
