import type { InventoryHolderChoices, InventoryReceiver } from '@vandrel/shared/wire/inventory'

export const isSiteChoice = (value: string | null | undefined) => !!value?.startsWith('site:')

/** Everybody and everything that can get an item, as options of a select. */
export const holderOptions = ({ people, groups, cases }: InventoryHolderChoices) => [
  ...people.map(({ id, name }) => ({ value: `user:${id}`, label: name })),
  ...groups.map(({ id, name }) => ({ value: `group:${id}`, label: `Gruppe ${name}` })),
  ...cases.map(({ id, name }) => ({ value: `case:${id}`, label: `Projekt ${name}` })),
  { value: 'site:', label: 'Ort oder Baustelle …' },
]

/** Who gets the item; null while the choice is not complete. */
export function parseHolderChoice(
  value: string | null | undefined,
  siteText: string,
): InventoryReceiver | null {
  const [kind, id] = (value ?? '').split(':')
  const label = siteText.trim()
  if (kind === 'site') return label ? { kind, label } : null
  const isKnown = kind === 'user' || kind === 'group' || kind === 'case'
  return isKnown && id ? { kind, id } : null
}
