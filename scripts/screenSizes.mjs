// The JavaScript that each screen loads before it can be used, and its budget.
import { basename, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { build } from 'vite'
import { root } from './install.mjs'

/** In KB over the wire, from nothing. */
const FIRST_SCREENS = { LoginView: 150, ChatView: 280 }
/** In KB beyond the frame. What a screen loads when it is asked for, and the engines, don't count. */
const FURTHER_SCREEN = 100
/** The actions and packs themselves, which only the screens that list them may load. */
const CATALOGUE = /packages\/shared\/src\/(actions|packs)\/catalogue\//
/** The screens that are written in. For any other, loading the rich-text engine counts, and is a mistake. */
const WRITING_SCREENS = ['EditorView']
const isRichTextEngine = ({ name }) => name === 'tiptap'

/** Builds the client, and gives for every screen its size, its budget and what is wrong. */
export async function measureScreens() {
  const { output } = await build({
    root: join(root, 'packages/web'),
    logLevel: 'warn',
    build: { write: false },
  })
  const chunks = new Map(
    output.filter(({ type }) => type === 'chunk').map((chunk) => [chunk.fileName, chunk]),
  )

  /** A chunk with all that it imports at once. */
  function withImports(chunk, found = new Set()) {
    if (found.has(chunk)) return found
    found.add(chunk)
    for (const name of chunk.imports) withImports(chunks.get(name), found)
    return found
  }

  const kilobytes = (some) => some.reduce((sum, { code }) => sum + gzipSync(code).length, 0) / 1024

  const start = withImports([...chunks.values()].find(({ isEntry, name }) => isEntry && name === 'index'))
  // The router fetches all icons before it shows any screen but the sign-in.
  const icons = [...chunks.values()].find(({ moduleIds }) =>
    moduleIds.some((id) => id.endsWith('/iconRegistry.ts')),
  )
  const signedInFrame = withImports(icons, new Set(start))
  const screens = [...chunks.values()].flatMap((chunk) =>
    chunk.moduleIds.filter((id) => /(?<!Card)View\.vue$/.test(id)).map((id) => [basename(id, '.vue'), chunk]),
  )

  return screens
    .sort(([one], [other]) => one.localeCompare(other))
    .map(([name, chunk]) => {
      const isFirst = name in FIRST_SCREENS
      const frame = name === 'LoginView' ? start : signedInFrame
      const loaded = [...withImports(chunk, new Set(frame))].filter((one) => isFirst || !frame.has(one))
      const writes = WRITING_SCREENS.includes(name)
      const counted = loaded.filter((one) => !(writes && isRichTextEngine(one)))
      const [size, budget] = [kilobytes(counted), FIRST_SCREENS[name] ?? FURTHER_SCREEN]

      const problems = []
      if (size > budget) problems.push('is over its budget')
      if (counted.some(isRichTextEngine)) problems.push('loads the rich-text engine')
      const catalogue =
        isFirst && loaded.flatMap(({ moduleIds }) => moduleIds).find((id) => CATALOGUE.test(id))
      if (catalogue) problems.push(`loads a catalogue: ${basename(catalogue)}`)
      return { name, size, budget, isFirst, problems }
    })
}
