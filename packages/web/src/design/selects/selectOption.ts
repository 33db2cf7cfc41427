import { foldForSearch, listSearch, searchableText } from '@vandrel/shared'

/** Null stands for nothing chosen. Values are compared as they are: 1 is not "1". */
export type SelectValue = string | number | boolean | null

/** The address of a picture, or a person whose photo or initials stand for it. */
export type OptionAvatar = string | { name: string; userId?: string }

export interface SelectOption<Value extends SelectValue = SelectValue> {
  value: Value
  label: string
  description?: string
  icon?: string
  avatar?: OptionAvatar
  /** Heading under which the option is listed. */
  group?: string
  disabled?: boolean
}

/** Draws the content of a row in a screen's own way. */
export type OptionSlot = (props: { option: SelectOption; selected: boolean; active: boolean }) => unknown

export interface OptionGroup {
  heading?: string
  options: SelectOption[]
  /** Place of the first option among all of them. */
  start: number
}

export const normalizeOptions = (list: readonly (SelectOption | string)[]): SelectOption[] =>
  list.map((option) => (typeof option === 'string' ? { value: option, label: option } : option))

/** Whoever was chosen and has left since would leave the field blank, as if it had not loaded. */
export const withFormer = <Value extends SelectValue>(options: SelectOption<Value>[], chosen: Value) =>
  !chosen || options.some(({ value }) => value === chosen)
    ? options
    : [...options, { value: chosen, label: 'Nicht mehr im Team' }]

const PLAIN = /^[ -~]*$/

/** What option texts are searched by: without accents and capitals. ß stays, as it is no accent. */
export function foldText(text: string): string {
  return (PLAIN.test(text) ? text.toLowerCase() : foldForSearch(text)).trim()
}

/** Folds the texts of a list once, for all the keys that will search it. */
export function optionFilter(options: readonly SelectOption[]): (query: string) => SelectOption[] {
  const texts = options.map(({ label, description = '' }) => searchableText(`${label} ${description}`))
  return (query) => {
    const isMeant = listSearch(query)
    return options.filter((_, at) => isMeant(texts[at]!))
  }
}

export const filterOptions = (options: readonly SelectOption[], query: string): SelectOption[] =>
  query.trim() ? optionFilter(options)(query) : [...options]

/** Groups stand where their first option does; what has no group forms one without a heading. */
export function groupOptions(options: readonly SelectOption[]): OptionGroup[] {
  const groups = new Map<string | undefined, OptionGroup>()
  let group: OptionGroup | undefined // mostly the one of the option before
  for (const option of options) {
    const heading = option.group || undefined
    if (!group || group.heading !== heading) {
      group = groups.get(heading) ?? { heading, options: [], start: 0 }
      groups.set(heading, group)
    }
    group.options.push(option)
  }
  let start = 0
  for (const group of groups.values()) {
    group.start = start
    start += group.options.length
  }
  return [...groups.values()]
}

/** All options in the order of their groups. Not by `flatMap`, which takes a phone milliseconds for a long list. */
export const optionsOf = (groups: readonly OptionGroup[]) =>
  ([] as SelectOption[]).concat(...groups.map((group) => group.options))
