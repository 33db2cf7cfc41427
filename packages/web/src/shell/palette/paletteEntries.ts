/*
 * Brings commands, views, actions, conversations and documents into one shape, so that the palette
 * can rank and show them together. The entries are plain data: `run` names something to be done
 * and `to` a route, and carrying them out is left to the caller. When they are ranked, a word
 * found in the label counts more than one found in `hint` or `words`. The order given here decides
 * between equal scores.
 */
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import type { Conversation } from '@vandrel/shared/wire/conversations'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import type { NavView } from '@/router/navViews'

export type PaletteKind = 'command' | 'view' | 'action' | 'conversation' | 'document'

/** One entry of the palette. It runs something, or leads somewhere. */
export interface PaletteCommand {
  /**
   * The prefix of the source keeps a conversation and a document with the same id apart.
   */
  id: string
  kind: PaletteKind
  label: string
  hint?: string
  icon: string
  run?: 'newChat' | 'deadline' | 'shortcuts'
  /** Guests would only be refused. */
  staffOnly?: boolean
  to?: { path: string; query?: Record<string, string> }
  /** What else it is found by. */
  words?: string
}

/**
 * Each has either `run` or `to`. The `words` hold what people may type instead of the label:
 * "termin" finds "Frist anlegen", though with the lowest score of 1.
 */
const COMMANDS: Omit<PaletteCommand, 'kind'>[] = [
  {
    id: 'cmd:new-chat',
    label: 'Neuer Pendro',
    hint: 'Strg+Umschalt+O',
    icon: 'comment',
    run: 'newChat',
    words: 'chat gespräch neu frage pendro',
  },
  {
    id: 'cmd:camera',
    label: 'Foto erfassen',
    hint: 'Beleg oder Lieferschein fotografieren',
    icon: 'camera',
    to: { path: '/', query: { kamera: '1' } },
    staffOnly: true,
    words: 'kamera scan foto',
  },
  {
    id: 'cmd:deadline',
    label: 'Frist anlegen',
    hint: 'Name, Datum, Projekt',
    icon: 'calendar-days',
    run: 'deadline',
    staffOnly: true,
    words: 'frist termin erinnern',
  },
  {
    id: 'cmd:settings',
    label: 'Einstellungen',
    icon: 'gear',
    to: { path: '/einstellungen' },
    words: 'optionen konto profil',
  },
  {
    id: 'cmd:help',
    label: 'Hilfe & Rundgang',
    icon: 'circle-question',
    to: { path: '/einstellungen/hilfe' },
    words: 'hilfe rundgang tour anleitung',
  },
  {
    id: 'cmd:shortcuts',
    label: 'Tastenkürzel anzeigen',
    hint: '?',
    icon: 'keyboard',
    run: 'shortcuts',
    words: 'tasten kürzel tastatur',
  },
]

export const PALETTE_COMMANDS = COMMANDS.map((command): PaletteCommand => ({ ...command, kind: 'command' }))

/**
 * A command without a route passes the second test, as there is no screen that could be absent.
 * Only the path is checked, not the query: the camera command is asked for as "/".
 */
export const allowedCommands = (canWrite: boolean, isRoutable: (path: string) => boolean) =>
  PALETTE_COMMANDS.filter(({ staffOnly, to }) => (canWrite || !staffOnly) && (!to || isRoutable(to.path)))

/**
 * These are taken over as they come; leaving out views that a user may not see is up to the
 * caller.
 */
export const viewEntries = (views: readonly NavView[]) =>
  views.map(({ key, label, hint, icon, to }): PaletteCommand => ({
    id: `view:${key}`,
    kind: 'view',
    label,
    hint,
    icon,
    to: { path: to },
  }))

/**
 * Hidden actions are dropped before ranking, so no query can bring them up. An action with an
 * empty icon gets the bolt, and its category is searchable without being shown. Choosing one leads
 * to the start page with its title in `q`, for example "Aktion Rechnung prüfen".
 */
export const actionEntries = (actions: readonly LibraryAction[]) =>
  actions
    .filter(({ hidden }) => !hidden)
    .map(({ id, title, description, icon, category }): PaletteCommand => ({
      id: `action:${id}`,
      kind: 'action',
      label: title,
      hint: description,
      icon: icon || 'bolt',
      to: { path: '/', query: { q: `Aktion ${title}` } },
      words: category,
    }))

/**
 * Newest first matters because only the first few show before anything is typed, and because equal
 * scores keep this order. `toSorted` works on a copy, so the caller's list isn't rearranged. The
 * times are compared as text, which needs them all in one format. A conversation without a title
 * is listed as "Pendro" and found by that name.
 */
export const conversationEntries = (conversations: readonly Conversation[]) =>
  conversations
    .toSorted((a, b) => b.updatedAt.localeCompare(a.updatedAt))
    .map(({ id, title }): PaletteCommand => ({
      id: `conv:${id}`,
      kind: 'conversation',
      label: title || 'Pendro',
      icon: 'comments',
      to: { path: `/c/${encodeURIComponent(id)}` },
    }))

/** The server may have found them by what stands in them, or by their project: their titles needn't hold the query. */
export const documentEntries = (documents: readonly DocumentSummary[], query: string) =>
  documents.map(({ id, title }): PaletteCommand => ({
    id: `doc:${id}`,
    kind: 'document',
    label: title,
    icon: 'file-lines',
    to: { path: `/dokument/${encodeURIComponent(id)}` },
    words: query,
  }))
