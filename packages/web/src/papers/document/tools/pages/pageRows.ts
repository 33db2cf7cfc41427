/*
 * Holds the page order and turns of a file being edited as a list of rows, and turns that list
 * into the request for the server. Rows are found by their page number in the stored file, not by
 * position, so a turn stays with its page when it moves. The functions return new lists and leave
 * the given one as it was.
 */
import type { PageEditRequest } from '@vandrel/shared/wire/documentTools'

export interface PageRow {
  /** The page's number in the stored file, wherever the row stands now. */
  n: number
  /** Clockwise: 0, 90, 180 or 270. */
  rot: number
}

export const pageRows = (pageCount: number): PageRow[] =>
  Array.from({ length: pageCount }, (_, index) => ({ n: index + 1, rot: 0 }))

export const turnRow = (rows: readonly PageRow[], n: number) =>
  rows.map((row) => (row.n === n ? { ...row, rot: (row.rot + 90) % 360 } : row))

/** Swaps a row with its neighbour; nothing moves beyond the ends. */
export function moveRow(rows: readonly PageRow[], n: number, step: 1 | -1) {
  // For an unknown page `from` is -1 and `row` is undefined, so the copy comes back in the old
  // order.
  const from = rows.findIndex((row) => row.n === n)
  const [row, neighbour] = [rows[from], rows[from + step]]
  const moved = [...rows]
  if (row && neighbour) [moved[from], moved[from + step]] = [neighbour, row]
  return moved
}

/**
 * Four quarter turns end at 0 again and count as no change; a missing row shows in the length.
 */
export const isUnchanged = (rows: readonly PageRow[], pageCount: number) =>
  rows.length === pageCount && rows.every(({ n, rot }, index) => n === index + 1 && rot === 0)

/**
 * Rotations name the stored page number: with page 2 turned and moved to the top, `order` starts
 * with 2 and the operation still says page 2.
 */
export function pageEditRequest(rows: readonly PageRow[], appendId: string | null): PageEditRequest {
  return {
    order: rows.map(({ n }) => n),
    ops: rows.filter(({ rot }) => rot !== 0).map(({ n, rot }) => ({ op: 'rotate', page: n, degrees: rot })),
    ...(appendId && { append: { documentId: appendId } }),
  }
}
