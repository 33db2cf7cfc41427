import rest from 'virtual:icon-drawings/rest'
import { ICON_ALIASES } from './iconAliases'
import { completeIcons, icons, type IconTable } from './iconTable'

// Whoever imports this module has every icon at hand, without waiting.
completeIcons(rest, ICON_ALIASES)

export const SOLID_ICONS: Readonly<IconTable> = icons.solid
export const REGULAR_ICONS: Readonly<IconTable> = icons.regular
export { ICON_ALIASES }
export { FALLBACK_ICON, findIcon, resolveIcon, type IconDefinition } from './iconTable'

/** Whether an icon can be stored and drawn under this very name; aliases don't count. */
export function hasIcon(name: string): boolean {
  return name in SOLID_ICONS
}
