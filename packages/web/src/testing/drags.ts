/**
 * Builds drag events for tests from a plain `Event` with a `dataTransfer` put on it. `fireDrag`
 * dispatches one and hands it back, so a test can look at `defaultPrevented` afterwards.
 */
export interface DragLoad {
  files?: File[]
  data?: Record<string, string>
}

/** A drag event that carries what a browser's would. */
export function dragEvent(type: string, { files = [], data = {} }: DragLoad = {}): DragEvent {
  const dataTransfer = {
    files,
    types: [...Object.keys(data), ...(files.length > 0 ? ['Files'] : [])],
    getData: (format: string) => data[format] ?? '',
    // Writes into the caller's own `data` object; `types` was computed before and doesn't gain the
    // new format.
    setData: (format: string, text: string) => (data[format] = text),
  }
  const event = new Event(type, { bubbles: true, cancelable: true })
  return Object.assign(event, { dataTransfer }) as unknown as DragEvent
}

export function fireDrag(element: Element, type: string, load?: DragLoad): DragEvent {
  const event = dragEvent(type, load)
  element.dispatchEvent(event)
  return event
}
