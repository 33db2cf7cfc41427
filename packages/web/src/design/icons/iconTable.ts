import { shallowRef } from 'vue'
import first from 'virtual:icon-drawings/first'

export type IconVariant = 'solid' | 'regular'

/** One icon of the set: a single path, or several for a two-tone icon. */
export interface IconDefinition {
  name: string
  style: IconVariant
  width: number
  height: number
  path: string | readonly string[]
}

/** Drawings as the build hands them over: width and path by name; all are 512 high. */
export type IconDrawings = Record<IconVariant, Record<string, [width: number, path: string]>>
export type IconTable = Record<string, IconDefinition | undefined>

// Without a prototype: `constructor` and its like are no icons.
const emptyTable = () => Object.create(null) as IconTable
export const icons: Record<IconVariant, IconTable> = { solid: emptyTable(), regular: emptyTable() }
const aliases = Object.create(null) as Record<string, string | undefined>

export function defineIcons(table: IconTable, style: IconVariant, drawings: IconDrawings[IconVariant]): void {
  for (const [name, [width, path]] of Object.entries(drawings)) {
    table[name] = { name, style, width, height: 512, path }
  }
}

defineIcons(icons.solid, 'solid', first.solid)
defineIcons(icons.regular, 'regular', first.regular)

/** Drawn for every name that nobody knows. */
export const FALLBACK_ICON = icons.solid['circle-question']!

export function findIcon(name: string, variant: string = 'solid'): IconDefinition | undefined {
  return (variant === 'regular' ? icons.regular[name] : undefined) ?? icons.solid[name]
}

/** Like `findIcon`, but also knows the second naming scheme. */
export function resolveIcon(name: string | undefined, variant: string = 'solid'): IconDefinition | undefined {
  if (!name) return undefined
  return findIcon(name, variant) ?? findIcon(aliases[name] ?? '', variant)
}

const isComplete = shallowRef(false)

/** Adds what the sign-in doesn't need. Called once, by the registry. */
export function completeIcons(rest: IconDrawings, moreAliases: Readonly<Record<string, string>>): void {
  defineIcons(icons.solid, 'solid', rest.solid)
  defineIcons(icons.regular, 'regular', rest.regular)
  Object.assign(aliases, moreAliases)
  isComplete.value = true
}

/** Brings the icons that the sign-in does without. Never fails: what is missing is asked for again. */
export const loadAllIcons = (): Promise<void> =>
  import('./iconRegistry').then(
    () => {},
    () => {},
  )

/**
 * The icon to draw for a name. Should a screen name one that isn't at hand yet, nothing is drawn until it
 * has come.
 */
export function iconToDraw(name: string | undefined, variant: string): IconDefinition | undefined {
  const found = resolveIcon(name, variant)
  if (found || !name || isComplete.value) return found ?? FALLBACK_ICON
  void loadAllIcons()
  return undefined
}
