import type { SelectOption } from '@/design/selects/selectOption'
import { isFileTarget, type FlatFolder } from '@/stores/folders/folderTree'

const INDENT = '\u00a0\u00a0'

/** The folders as the options of a select, after one with an empty value that stands for none. */
export function folderOptions(
  folders: readonly FlatFolder[],
  noneLabel: string,
  disabledIds: readonly string[] = [],
): SelectOption<string>[] {
  const options = folders
    .filter(({ node }) => isFileTarget(node))
    .map(({ node, depth }) => ({
      value: node.id,
      label: `${INDENT.repeat(depth)}${depth > 0 ? '› ' : ''}${node.name}`,
      disabled: disabledIds.includes(node.id),
    }))
  return [{ value: '', label: noneLabel }, ...options]
}

/** A stored bound as it stands in an input: 12.5 as "12,5". */
export const amountText = (amount?: number | null) => String(amount ?? '').replace('.', ',')
