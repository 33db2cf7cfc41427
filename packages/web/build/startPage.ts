import { transform } from 'esbuild'
import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

const BOOT_PART = /<!-- boot:([\w.-]+) -->/g

/**
 * Writes the boot scripts, the order of the style layers and the styles of the loading dots into the page itself:
 * they work before the first paint and need no request.
 */
export function startPage(folder: string): Plugin {
  const read = (file: string) => readFileSync(`${folder}/${file}`, 'utf8')
  let minify = false

  async function inline(file: string) {
    const loader = file.endsWith('.css') ? 'css' : 'js'
    const { code } = await transform(read(file), { loader, minify })
    return loader === 'css' ? `<style>${code.trim()}</style>` : `<script>${code.trim()}</script>`
  }

  return {
    name: 'start-page',
    configResolved: (config) => void (minify = config.command === 'build'),
    async transformIndexHtml(html) {
      const parts = await Promise.all(
        [...html.matchAll(BOOT_PART)].map(async ([mark, file = '']) => ({ mark, code: await inline(file) })),
      )
      return parts.reduce((page, { mark, code }) => page.replace(mark, () => code), html)
    },
  }
}
