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

/** With all that they import: what must be there before anybody can sign in. */
const START = /web\/src\/(start\.ts|entry\/LoginView\.vue)$/

/**
 * These, with all that they import, in few files; what other screens share with them stays apart, unless it is smaller
 * than so many bytes: the more join, the more of it those screens load in vain.
 */
const together = (name: string, test: RegExp, priority: number, smallest: number) => ({
  name,
  test,
  priority,
  entriesAware: true,
  entriesAwareMergeThreshold: smallest,
})
/** Small enough to join the chat's files, which other screens would then load whole. */
const APART = /\/(useToastsAbove|keptDrafts|useNow|conversationAccents|CardBoundary|EStaleNote)\.(ts$|vue)/
/** What the frame brings in by itself when a screen stands. */
const AFTERWARDS =
  /\/(NotificationBell|BriefingCard|HandwritingSheet|NewSheet|GuideLayer)\.vue$|\/(formOutboxSync|noteSync|waitingMessages|webPush)\.ts$/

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
      '/rt': { target: apiTarget, ws: true, changeOrigin: true },
    },
  },
  build: {
    target: 'es2022',
    modulePreload: { polyfill: false }, // a browser that can't preload fetches the modules all the same
    rolldownOptions: {
      checks: { bundlerTimings: false }, // says only that the machine was busy
      output: {
        // Without the names of all screens that share a file, which the bundler adds.
        chunkFileNames: ({ name }) => `assets/${name.split('~')[0]}-[hash].js`,
        assetFileNames: ({ names: [name = ''] }) =>
          `assets/${name.replace(/~.*(?=\.)/, '').replace(/\.\w+$/, '')}-[hash][extname]`,
        // The start and the sign-in come in few files and at once: a phone pays for each, whatever its size. What only
        // later screens use stays apart.
        codeSplitting: {
          groups: [
            { name: 'framework', test: /node_modules\/(@vue|vue|vue-router|pinia)\//, priority: 5 },
            { name: 'start', test: START, priority: 4 },
            { name: 'kernel', test: /packages\/shared\/src\//, minShareCount: 16, priority: 3.2 },
            // Or it would join the next group, which the archive would then load whole.
            { name: 'scrolling', test: /\/scrollerOf\.ts$/, priority: 3.15 },
            // So many screens show them that they would join what the chat loads at first.
            {
              name: 'parts',
              test: /\/(ECheckbox|ELoadFailed|ESwitch|ESegmented|ETopBar|ETextarea|ERow)\.vue$/,
              priority: 3.15,
            },
            // Large, and the chat can do without.
            {
              name: 'choosing',
              test: /src\/design\/(dates|selects)\/\w+\.vue/,
              minShareCount: 16,
              priority: 3.1,
            },
            // Most screens use the archive, the projects and the firm's people; the chat can do without them at first.
            {
              name: 'common',
              test: /packages\/web\/src\/(?!stores\/((documents|folders|uploads|tasks)\/|cases\.ts)|(api\/tables\/membersApi|work\/presence\/guest\w+)\.ts)/,
              minShareCount: 16,
              priority: 3,
            },
            { name: 'apart', test: APART, priority: 2.1 },
            // Or it would join small parts that the archive needs, too.
            { name: 'cards', test: /\/pendro\/cards\/(CardRenderer\.vue|registry\.ts)/, priority: 2.1 },
            together('chat', /\/ChatView\.vue$/, 2, 5_000),
            // In two files that need each other, the templates would be made before what they are made of is there.
            { name: 'templates', test: /\/(noteTemplates|richTextNodes)\.ts$/, priority: 1.6 },
            // Small enough to join what sends the notes, which a document's page would then load whole.
            { name: 'notes', test: /\/(notesApi|todosApi|notePages)\.ts$/, priority: 1.6 },
            together('afterwards', AFTERWARDS, 1.5, 5_000),
            // Small enough to join the next group, which other screens would then load whole.
            { name: 'absences', test: /\/stores\/calendar\/absences\.ts$/, priority: 1.2 },
            { name: 'deadlines', test: /\/(DeadlineRow\.vue|deadlineRules\.ts)/, priority: 1.2 },
            together('today', /\/HeuteView\.vue$/, 1, 10_000),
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
