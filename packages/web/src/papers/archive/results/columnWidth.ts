import type { FolderFieldType } from '@vandrel/shared'
import type { FolderColumn } from '@/stores/folders/folderColumns'

/** In rem. */
const WIDTH_OF_TYPE: Record<FolderFieldType, number> = {
  checkbox: 4.5,
  number: 6,
  date: 7.25,
  money: 8.5,
  select: 8.5,
  text: 9.5,
  person: 9.5,
  link: 9.5,
}
const WIDTH_OF_LETTER = 0.43
const ARROW_AND_MENU = 3.25
const WIDEST = 14

/**
 * The width of a column in rem, by its type and title. Not by its values: only some rows are drawn at a time,
 * so the columns would jump while the user scrolls.
 */
export const columnWidth = ({ type, label }: FolderColumn) =>
  Math.min(
    WIDEST,
    Math.max(WIDTH_OF_TYPE[type] ?? WIDTH_OF_TYPE.text, label.length * WIDTH_OF_LETTER + ARROW_AND_MENU),
  )
