/** Whether the mouse only crosses this entry on its slanting way into the open submenu of another one. */
export function isBoundForSubmenu(event: PointerEvent, entry: HTMLElement): boolean {
  const owner = entry.parentElement?.querySelector('[aria-expanded="true"][aria-controls]')
  if (!owner || owner === entry) return false
  const panel = document.getElementById(owner.getAttribute('aria-controls')!)
  if (!panel) return false
  const isRight = panel.getBoundingClientRect().left > entry.getBoundingClientRect().left
  return isRight ? event.movementX > 0 : event.movementX < 0
}
