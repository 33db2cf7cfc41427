export type PaneShortcut = 'save' | 'find' | 'replace' | 'print' | 'ai' | 'link' | 'comment'

const BY_KEY: Record<string, PaneShortcut> = {
  s: 'save',
  f: 'find',
  h: 'replace',
  p: 'print',
  j: 'ai',
  k: 'link',
}

export function paneShortcutOf(event: KeyboardEvent): PaneShortcut | null {
  if (!(event.ctrlKey || event.metaKey) || event.shiftKey) return null
  if (!event.altKey) return BY_KEY[event.key.toLowerCase()] ?? null
  // Windows reports AltGr as Ctrl+Alt, and AltGr+M types "µ".
  const isAltGr = event.ctrlKey && event.getModifierState('AltGraph')
  return event.code === 'KeyM' && !isAltGr ? 'comment' : null
}

/** The text knows these itself, and the fields on the page share its history. */
export function historyKeyOf(event: KeyboardEvent): 'undo' | 'redo' | null {
  if (event.defaultPrevented || event.altKey || !(event.ctrlKey || event.metaKey)) return null
  const key = event.key.toLowerCase()
  if (key === 'z') return event.shiftKey ? 'redo' : 'undo'
  return key === 'y' ? 'redo' : null
}
