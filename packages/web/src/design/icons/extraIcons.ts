import extra from 'virtual:icon-drawings/extra'
import type { ExtraIconName } from './iconNames'
import { defineIcons, type IconDefinition } from './iconTable'

/** Icons that no name reaches; hand them to `Icon` as its `icon`. */
export const EXTRA_ICONS = {} as Readonly<Record<ExtraIconName, IconDefinition>>
defineIcons(EXTRA_ICONS as Record<string, IconDefinition>, 'solid', extra.solid)
