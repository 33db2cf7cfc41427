import { transform } from 'esbuild'
import { readFileSync } from 'node:fs'
import type { Plugin, Rollup } from 'vite'

const BOOT_PART = /<!-- boot:([\w.-]+) -->/g

/** What most people open first. Any other screen is asked for when the app has started. */
const FIRST_SCREENS = { '/': 'ChatView.vue', '/heute': 'HeuteView.vue' }

/** The files of each first screen, without those that the page names itself. */
function firstScreenFiles(bundle: Rollup.OutputBundle, page: string): Record<string, string[]> {
  const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
  const chunkWith = (module: string) =>
    chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(`/${module}`)))

  function collect(chunk: Rollup.OutputChunk | undefined, files = new Set<string>()) {
    if (!chunk || files.has(chunk.fileName)) return files
    files.add(chunk.fileName)
    for (const file of chunk.viteMetadata?.importedCss ?? []) files.add(file)
    for (const name of chunk.imports)
      collect(
        chunks.find(({ fileName }) => fileName === name),
        files,
      )
    return files
  }

  return Object.fromEntries(
    Object.entries(FIRST_SCREENS).map(([path, screen]) => {
      const files = collect(chunkWith('iconRegistry.ts'), collect(chunkWith(screen)))
      return [path, [...files].map((file) => `/${file}`).filter((file) => !page.includes(file))]
    }),
  )
}

/**
 * Writes the boot scripts, the order of the style layers and the styles of the loading dots into the page itself:
 * they work before the first paint and need no request.
 */
export function startPage(folder: string): Plugin {
  const read = (file: string) => readFileSync(`${folder}/${file}`, 'utf8')
  let minify = false

  async function inline(file: string, screens: Record<string, string[]>) {
    const loader = file.endsWith('.css') ? 'css' : 'js'
    const define = { FIRST_SCREENS: JSON.stringify(screens) }
    const { code } = await transform(read(file), { loader, minify, define })
    return loader === 'css' ? `<style>${code.trim()}</style>` : `<script>${code.trim()}</script>`
  }

  return {
    name: 'start-page',
    configResolved: (config) => void (minify = config.command === 'build'),
    async transformIndexHtml(html, { bundle }) {
      const screens = bundle ? firstScreenFiles(bundle, html) : {}
      const parts = await Promise.all(
        [...html.matchAll(BOOT_PART)].map(async ([mark, file = '']) => ({
          mark,
          code: await inline(file, screens),
        })),
      )
      return parts.reduce((page, { mark, code }) => page.replace(mark, () => code), html)
    },
  }
}
