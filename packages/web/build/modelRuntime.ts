import { createHash } from 'node:crypto'
import { createReadStream, readFileSync } from 'node:fs'
import { copyFile, mkdir } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { basename, dirname, join } from 'node:path'
import type { Plugin } from 'vite'

const runtimeEntry = createRequire(import.meta.url).resolve('@huggingface/transformers')
const resolveBesideRuntime = createRequire(runtimeEntry).resolve

const RUNTIME = join(dirname(runtimeEntry), 'transformers.min.js')
/** The runtime takes the first build, and the plain one in older Safari. */
const WASM_FILES = ['.asyncify.mjs', '.asyncify.wasm', '.mjs', '.wasm'].map((ending) =>
  resolveBesideRuntime(`onnxruntime-web/ort-wasm-simd-threaded${ending}`),
)

/**
 * Ships the runtime of the models on the device with the app, so that no code comes from a stranger's server. Its
 * files are copied as they are: the bundler never reads them, and they are no part of what the app keeps in advance.
 */
export function modelRuntime(): Plugin {
  const files = [RUNTIME, ...WASM_FILES]
  // The runtime's code names the exact WebAssembly build that it needs, so it stands for all of the files.
  const version = createHash('sha256').update(readFileSync(RUNTIME)).digest('hex').slice(0, 8)
  const folder = `/assets/model-runtime/${version}/`

  return {
    name: 'model-runtime',
    config: () => ({ define: { __MODEL_RUNTIME_FOLDER__: JSON.stringify(folder) } }),
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        const file = files.find((path) => request.url?.split('?')[0] === folder + basename(path))
        if (!file) return next()
        response.setHeader('Content-Type', file.endsWith('.wasm') ? 'application/wasm' : 'text/javascript')
        createReadStream(file).pipe(response)
      })
    },
    async writeBundle({ dir }) {
      const target = join(dir!, folder)
      await mkdir(target, { recursive: true })
      await Promise.all(files.map((file) => copyFile(file, join(target, basename(file)))))
    },
  }
}
