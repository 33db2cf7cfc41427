import vue from '@vitejs/plugin-vue'
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { defineConfig, type Plugin } from 'vite'
import { iconDrawings } from './build/icons.ts'
import { modelRuntime } from './build/modelRuntime.ts'
import { serviceWorker } from './build/serviceWorker.ts'
import { startPage } from './build/startPage.ts'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** Serves the kit's design page under the address it has on the local server, too. */
const designPageAddress: Plugin = {
  name: 'design-page-address',
  configureServer(server) {
    server.middlewares.use((request, _response, next) => {
      if (request.url?.split('?')[0] === '/__design') request.url = '/design.html'
      next()
    })
  },
}

const apiTarget = process.env.VANDREL_API ?? 'http://127.0.0.1:8787'
const withDesignPage = process.env.VANDREL_DESIGN_PAGE === '1'

/** What every screen stands on: the lower rooms and the office's rules. Not the design page, which starts itself. */
const GROUND = /web\/src\/(platform|api|offline|stores|design(?!\/page\/))\/|shared\/src\//

export default defineConfig({
  plugins: [
    vue(),
    iconDrawings(),
    startPage(here('./boot')),
    designPageAddress,
    modelRuntime(),
    serviceWorker(here('./src/pwa/worker/worker.ts')),
  ],
  resolve: { alias: { '@': here('./src') } },
  server: {
    proxy: {
      '/api': apiTarget,
      '/rt': { target: apiTarget, ws: true },
    },
  },
  build: {
    target: 'es2022',
    rolldownOptions: {
      checks: { bundlerTimings: false }, // says only that the machine was busy
      output: {
        // Few files instead of one for every small part. Only what the start loads anyway is joined: else the
        // sign-in would grow with every part that some later screen uses.
        codeSplitting: {
          groups: [
            { name: 'framework', test: /node_modules\/(@vue|vue|vue-router|pinia)\//, priority: 2 },
            { name: 'ground', test: GROUND, tags: ['$initial'], priority: 1 },
            // Rarely changes, so a device keeps it from one release to the next.
            { name: 'tiptap', test: /node_modules\/(@tiptap|prosemirror-[a-z-]+)\// },
          ],
        },
      },
      input: [
        here('./index.html'),
        ...(withDesignPage && existsSync(here('./design.html')) ? [here('./design.html')] : []),
      ],
    },
  },
})
