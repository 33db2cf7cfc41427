interface Choice {
  value: string
  label: string
}

/** One that was chosen and archived since is no choice any more, but a blank field would say that there is none. */
export const projectOptions = (choices: readonly Choice[], chosen: string): Choice[] => [
  { value: '', label: 'Kein Projekt' },
  ...(chosen && !choices.some(({ value }) => value === chosen)
    ? [{ value: chosen, label: 'Zugeordnetes Projekt' }]
    : []),
  ...choices,
]
