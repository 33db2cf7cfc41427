/*
 * Keeps the assistant's profiles in a table that the firm shares, and gives the values of a new
 * one: enabled, not the default, and otherwise empty.
 */
import type { Kept } from '../core/collection'
import { firmTable } from '../core/session'
import type { FromPack } from '../packs/packs'

/** A profile of the assistant. */
interface Pendro extends Kept, FromPack {
  name: string
  face: unknown
  color: unknown
  greeting: unknown
  instructions: unknown
  tools: unknown
  isDefault: boolean
  enabled: boolean
}

export const pendros = firmTable<Pendro>('pendros')

export const NEW_PENDRO: Omit<Pendro, keyof Kept> = {
  name: '',
  face: null,
  color: null,
  greeting: null,
  instructions: null,
  tools: null,
  isDefault: false,
  enabled: true,
}
