/*
 * Builds the app's icon table from the SVG files of the installed icon set, as virtual modules
 * that hold only the names the app lists. An import of such a module is claimed by resolveId and
 * answered by load, which scans the sources of the first screens once per build to split the names
 * into two parts. draw then reads each SVG down to its width and path, and generateBundle adds the
 * licence to the chunks that hold drawings.
 */
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { EXTRA_ICON_NAMES, REGULAR_ICON_NAMES, SOLID_ICON_NAMES } from '../src/design/icons/iconNames.ts'
import type { IconDrawings, IconVariant } from '../src/design/icons/iconTable.ts'

const iconSet = dirname(createRequire(import.meta.url).resolve('@fortawesome/fontawesome-free/package.json'))
const source = fileURLToPath(new URL('../src', import.meta.url))

/** What the sign-in is made of. Every other screen waits for the whole table. */
const kitParts = [
  'buttons',
  'feedback',
  'fields',
  'frame',
  'menus',
  'overlays',
  'sheets',
  'states',
  'widgets',
]
const firstRooms = [...kitParts.map((part) => `design/${part}`), 'entry', 'App.vue', 'start.ts']
const fallbackIcon = 'circle-question'

/** Stays with the drawings; a comment in the source would not survive the minifier. */
const licence =
  '\n/*! Icons: Font Awesome Free 7 by @fontawesome, https://fontawesome.com, licence CC BY 4.0 (https://creativecommons.org/licenses/by/4.0/) */'

/**
 * Offers the drawings of our icon names as `virtual:icon-drawings/…`, in three parts:
 * `first` (names that the first screens mention), `rest` and `extra`.
 */
export function iconDrawings(): Plugin {
  const prefix = 'virtual:icon-drawings/'
  let first: Set<string> | undefined

  return {
    name: 'icon-drawings',
    buildStart() {
      // Forgets the last scan, so that a rebuild in watch mode sees names that were added to the
      // sources since.
      first = undefined
    },
    // The leading \0 is Rollup's convention for virtual modules; it keeps other plugins from
    // looking for a file.
    resolveId: (id) => (id.startsWith(prefix) ? `\0${id}` : undefined),
    load(id) {
      if (!id.startsWith(`\0${prefix}`)) return
      first ??= namesMentionedIn(firstRooms.map((room) => join(source, room)))
      // One more than the prefix, for the \0 in front: "\0virtual:icon-drawings/rest" gives
      // "rest".
      const part = id.slice(prefix.length + 1)
      // True for mentioned names in `first` and for the others in `rest`, so the two parts never
      // share a name and together miss none.
      const belongs = (name: string) => first!.has(name) === (part === 'first')
      const drawings: IconDrawings =
        part === 'extra'
          ? { solid: draw('solid', EXTRA_ICON_NAMES), regular: {} }
          : {
              solid: draw('solid', SOLID_ICON_NAMES.filter(belongs)),
              regular: draw('regular', REGULAR_ICON_NAMES.filter(belongs)),
            }
      return `export default ${JSON.stringify(drawings)}`
    },
    generateBundle(_options, bundle) {
      for (const file of Object.values(bundle)) {
        if (file.type === 'chunk' && file.moduleIds.some((id) => id.includes(prefix))) file.code += licence
      }
    },
  }
}

function draw(style: IconVariant, names: readonly string[]): IconDrawings[IconVariant] {
  return Object.fromEntries(
    names.map((name) => {
      const svg = readFileSync(join(iconSet, 'svgs', style, `${name}.svg`), 'utf8')
      // Only drawings 512 high fit. A viewBox of "0 0 448 512" gives the width 448, and the s flag
      // lets the match run across line breaks.
      const [, width, path] = /viewBox="0 0 (\d+) 512".*<path [^>]*\bd="([^"]+)"/s.exec(svg) ?? []
      // Stops the build, so a misread drawing can't reach the app as an empty icon.
      if (!width || !path) throw new Error(`The icon set draws "${name}" in a way we can't read.`)
      return [name, [Number(width), path]]
    }),
  )
}

/** Icon names that stand in quotes in the given files and folders. */
function namesMentionedIn(places: string[]): Set<string> {
  const known = new Set<string>(SOLID_ICON_NAMES)
  const found = new Set([fallbackIcon])
  for (const file of places.flatMap(sourceFiles)) {
    // Any quoted word of small letters and hyphens is a candidate, whatever it is used for. A name
    // put together at run time isn't found and lands in `rest`.
    for (const [, word = ''] of readFileSync(file, 'utf8').matchAll(/['"]([a-z-]+)['"]/g)) {
      if (known.has(word)) found.add(word)
    }
  }
  return found
}

function sourceFiles(place: string): string[] {
  // A place that doesn't exist gives undefined instead of an error, and so no files.
  const entry = statSync(place, { throwIfNoEntry: false })
  if (entry?.isDirectory()) return readdirSync(place).flatMap((name) => sourceFiles(join(place, name)))
  return entry &&
    /\.(vue|ts)$/.test(place) &&
    !/Samples\.vue$|\.test\.ts$|icon(Names|Aliases)\.ts$|editorIcons\.ts$/.test(place)
    ? [place]
    : []
}
