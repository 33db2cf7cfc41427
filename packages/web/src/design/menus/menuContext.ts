import type { InjectionKey, Ref } from 'vue'
import type { DismissReason } from '@/design/overlays/dismissStack'

/** What a menu hands to everything inside it. A menu that finds one around itself is a submenu. */
export interface MenuContext {
  /** Closes the menu, and with a submenu the whole chain. */
  close: (reason?: DismissReason) => void
  /** Leaves the outermost menu after Tab. */
  tabOut: (event: KeyboardEvent) => void
  inSheet: Readonly<Ref<boolean>>
}

export const menuContextKey: InjectionKey<MenuContext> = Symbol('menu')
