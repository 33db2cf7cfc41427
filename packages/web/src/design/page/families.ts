import type { Component } from 'vue'

// Every family shows its components in a file of its own, <Family>Samples.vue beside them.
// Loaded one by one, so that a broken family leaves the others standing.
const files = import.meta.glob<{ default: Component }>([
  '../*/*Samples.vue',
  '../../mentions/*Samples.vue',
  '../../pendro/cards/*Samples.vue',
  '../../shell/*Samples.vue',
])

export interface Family {
  name: string
  load: () => Promise<{ default: Component }>
}

export const families: readonly Family[] = Object.entries(files)
  .map(([file, load]) => ({ name: /(\w+)Samples\.vue$/.exec(file)?.[1] ?? file, load }))
  .sort((one, other) => one.name.localeCompare(other.name))

export const familiesNamed = (name: string | null): readonly Family[] =>
  name ? families.filter((family) => family.name.toLowerCase() === name.toLowerCase()) : families
