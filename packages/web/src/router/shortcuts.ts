/**
 * Holds the keyboard shortcuts twice over: as a list of texts and keys for people to read, and as
 * the rules by which `shortcutFor` turns a key press into a command. The two are not connected, so
 * a changed shortcut has to be changed in both. The list uses German key names, which `keyLabel`
 * turns into symbols on Apple devices.
 */
export interface ShortcutItem {
  what: string
  keys: readonly string[]
  /** Another way to the same thing. */
  alternative?: readonly string[]
}

export interface ShortcutGroup {
  id: string
  title: string
  icon: string
  items: readonly ShortcutItem[]
}

export const SHORTCUT_GROUPS: readonly ShortcutGroup[] = [
  {
    id: 'ueberall',
    title: 'Überall',
    icon: 'keyboard',
    items: [
      {
        what: 'Befehlspalette: Ansichten, Aktionen, Pendro, Dokumente – auch mitten beim Tippen',
        keys: ['Strg', 'K'],
      },
      { what: 'Suche öffnen', keys: ['/'] },
      { what: 'Neuer Pendro', keys: ['Strg', 'Umschalt', 'O'] },
      { what: 'Diese Übersicht der Tastenkürzel', keys: ['?'] },
      { what: 'Menü, Blatt oder Arbeitsfläche schließen', keys: ['Esc'] },
    ],
  },
  {
    id: 'chat',
    title: 'Beim Pendro',
    icon: 'comments',
    items: [
      { what: 'Nachricht senden', keys: ['Enter'] },
      { what: 'Neue Zeile in der Nachricht', keys: ['Umschalt', 'Enter'] },
      { what: 'Senden, auch mit Bildschirmtastatur', keys: ['Strg', 'Enter'] },
    ],
  },
  {
    id: 'suche',
    title: 'In der Suche',
    icon: 'magnifying-glass',
    items: [
      { what: 'Treffer auswählen', keys: ['↑'], alternative: ['↓'] },
      { what: 'Ausgewählten Treffer öffnen', keys: ['Enter'] },
      { what: 'Suchfeld leeren', keys: ['Esc'] },
    ],
  },
  {
    id: 'ablage',
    title: 'In der Ablage',
    icon: 'folder-open',
    items: [{ what: 'Auswahl aufheben bzw. Vorschau schließen', keys: ['Esc'] }],
  },
]

/**
 * Outside a browser there may be no `navigator`; the empty string then counts as not Apple.
 */
const devicePlatform = () =>
  typeof navigator === 'undefined' ? '' : navigator.platform || navigator.userAgent || ''

export const isApple = (platform = devicePlatform()) => /mac|iphone|ipad|ipod/i.test(platform)

const APPLE_KEYS: ReadonlyMap<string, string> = new Map([
  ['Strg', '⌘'],
  ['Umschalt', '⇧'],
  ['Enter', '↩'],
])

/**
 * Keys without an Apple symbol, such as `K` or `Esc`, fall through to their own name.
 */
export const keyLabel = (key: string, apple = isApple()) => (apple && APPLE_KEYS.get(key)) || key

export type ShortcutCommand = 'palette' | 'newChat' | 'search' | 'shortcuts'

const isTextField = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.matches('input, textarea, select') || target.isContentEditable)

/** The command that a key press asks for. Only the palette and a new chat work in the middle of typing. */
export function shortcutFor(event: KeyboardEvent): ShortcutCommand | null {
  // With Shift held the key arrives as `O`, so case is removed before comparing.
  const key = event.key.toLowerCase()
  const withModifier = event.ctrlKey || event.metaKey
  // Alt is ruled out because AltGr can report itself as Ctrl plus Alt and is used to type
  // characters.
  if (withModifier && !event.altKey) {
    if (key === 'k' && !event.shiftKey) return 'palette'
    if (key === 'o' && event.shiftKey) return 'newChat'
  }
  // From here on single keys count, which in a text field are text. Shift is not checked, since
  // `?` needs it, and on some keyboards `/` does too.
  if (withModifier || event.altKey || isTextField(event.target)) return null
  if (key === '/') return 'search'
  return key === '?' ? 'shortcuts' : null
}
