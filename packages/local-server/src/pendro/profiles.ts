/*
 * Keeps each firm's answering profiles in a table and settles which one replies and what of it a
 * session gets to see. A new profile is laid over a complete set of defaults, so that details may
 * name just a few fields. A chosen id that finds nothing falls back to the profile marked as
 * default, and describeProfile turns a stored record into the form that the routes send out.
 */
import type { PendroConfig, PendroTool } from '@vandrel/shared/wire/pendros'
import { newlyKept, type Kept } from '../core/collection'
import { everybody, firmTable, type Firm, type Session } from '../core/session'
import type { FromPack } from '../packs/packs'

export interface StoredProfile extends Kept, FromPack, Required<PendroConfig> {}

export const pendros = firmTable<StoredProfile>('pendros', {
  missing: 'Dieses Fachwissen gibt es nicht mehr.',
  visibleTo: everybody,
})

export const NEW_PENDRO: Omit<StoredProfile, keyof Kept> = {
  name: '',
  face: 'klassisch',
  color: '#FFD23F',
  greeting: '',
  instructions: '',
  tools: [],
  isDefault: false,
  enabled: true,
}

/** All that this Pendro can do. */
export const TOOLS = [
  { name: 'search_documents', label: 'Unterlagen suchen', risk: 'read' },
  { name: 'read_document', label: 'Dokumente lesen', risk: 'read' },
  { name: 'list_work', label: 'Fristen und Aufgaben zeigen', risk: 'read' },
  { name: 'evaluate', label: 'Rechnungen auswerten', risk: 'read' },
  { name: 'create_task', label: 'Aufgaben anlegen', risk: 'write' },
  { name: 'create_deadline', label: 'Fristen eintragen', risk: 'write' },
] as const satisfies PendroTool[]

export type ToolName = (typeof TOOLS)[number]['name']

/**
 * Later spreads win: details override both the defaults and the values of newlyKept.
 */
export const addProfile = (firm: Firm, details: Partial<StoredProfile>) =>
  pendros(firm).add({ ...NEW_PENDRO, ...newlyKept(), ...details })

/** The chosen profile while it exists, else the general one. */
export const answeringProfile = (firm: Firm, chosenId?: string | null) =>
  pendros(firm).get(chosenId) ?? pendros(firm).find(({ isDefault }) => isDefault)

/** What the firm tells Pendro of its customers is not for guests, who may be some. */
export function describeProfile({ role }: Session, profile: StoredProfile): PendroConfig {
  // The fields are picked by name, so whatever else a stored record carries stays out of the
  // reply.
  const { id, name, face, color, greeting, tools, isDefault, enabled } = profile
  const instructions = role === 'guest' ? '' : profile.instructions
  return { id, name, face, color, greeting, instructions, tools, isDefault, enabled }
}
