/** A note that a search has found. */
export interface NoteSearchItem {
  id: string
  title: string
  notebookName: string
  sectionName?: string | null
  /** With its matches between "<<" and ">>". */
  snippet?: string | null
}
