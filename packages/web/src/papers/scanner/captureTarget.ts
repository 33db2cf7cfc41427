export type FilingKind = 'project' | 'folder' | 'dropzone'

/** Where scanned pages go: to Pendro in the chat, or straight to their place. */
export type CaptureTarget = { kind: 'chat' } | { kind: FilingKind; id: string; name: string }

/** What the camera dialog hands to its host. */
export interface ScanResult {
  /** In page order, or all pages in one. */
  files: File[]
  pageCount: number
  target: CaptureTarget
  note: string
  /** The dialog's own copy of the pages stays on the device until the host has them safe. */
  waitUntil: (safe: Promise<unknown>) => void
}

export const TARGET_KINDS = {
  chat: { word: 'Pendro', icon: 'comment' },
  project: { word: 'Projekt', icon: 'helmet-safety' },
  folder: { word: 'Ordner', icon: 'folder' },
  dropzone: { word: 'Ablagezone', icon: 'inbox' },
} as const

const PROJECT_PLACE = 'project '

/** The `place` of pages that are scanned for a project; none for those that go to no project. */
export const placeOfProject = (caseId: string) => (caseId ? PROJECT_PLACE + caseId : undefined)

export const projectOfPlace = (place = '') =>
  place.startsWith(PROJECT_PLACE) ? place.slice(PROJECT_PLACE.length) : undefined

export const pageCountLabel = (count: number) => (count === 1 ? '1 Seite' : `${count} Seiten`)

export const targetLabel = (target: CaptureTarget) =>
  target.kind === 'chat' ? '' : `${TARGET_KINDS[target.kind].word} ${target.name}`

export const sendButtonLabel = (pageCount: number, { kind }: CaptureTarget) =>
  pageCount === 0 ? 'Senden' : `${pageCountLabel(pageCount)} ${kind === 'chat' ? 'senden' : 'ablegen'}`
