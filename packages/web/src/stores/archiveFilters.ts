/** What a list of documents is narrowed by. */
export interface ArchiveFilters {
  /** Search text. */
  q: string
  type: string | null
  status: string | null
  caseId: string | null
  partyId: string | null
  /** The name shown for `partyId`. */
  partyName: string | null
  from: string | null
  to: string | null
  min: number | null
  max: number | null
}

export const emptyFilters: Readonly<ArchiveFilters> = Object.freeze({
  q: '',
  type: null,
  status: null,
  caseId: null,
  partyId: null,
  partyName: null,
  from: null,
  to: null,
  min: null,
  max: null,
})

/** The same for filters that give the same list. */
export const filtersKey = ({ q, type, status, caseId, partyId, from, to, min, max }: ArchiveFilters) =>
  JSON.stringify(
    [q.trim().toLowerCase(), type, status, caseId, partyId, from, to, min, max].map((value) => value ?? null),
  )

export const hasSearchText = ({ q }: ArchiveFilters) => q.trim() !== ''
