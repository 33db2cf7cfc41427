/*
 * Sorts a failed save into conflict, offline or error, and gives a save state the text and tone to
 * show for it. Both sides share the SaveFailure states, so what the classifier returns can go
 * straight into saveStatus.
 */
import { isApiError, isUnreached } from '@/api/errors'
import type { ToastRequest } from '@/stores/toasts'
import type { SaveFailure, SaveState } from '../model/autosaver'

export interface SaveStatus {
  text: string
  tone: 'gray' | 'yellow' | 'rose'
}

export const UNTITLED = 'Ohne Titel'

export const KEPT_ON_DEVICE: ToastRequest = {
  text: 'Deine Änderungen sind noch nicht gespeichert – ich habe sie auf diesem Gerät aufgehoben und biete sie Dir beim nächsten Öffnen an.',
  duration: 12_000,
}

export const NOT_SAVED_YET = 'Das Dokument ist noch nicht gespeichert.'

export const isSaveFailure = (state: SaveState): state is SaveFailure =>
  state === 'offline' || state === 'error' || state === 'conflict'

export function classifySaveFailure(error: unknown): SaveFailure {
  // A 409 is settled before reachability is asked; an error that fits neither test ends as
  // 'error'.
  if (isApiError(error) && error.status === 409) return 'conflict'
  return isUnreached(error) ? 'offline' : 'error'
}

/**
 * isBackedUp changes only the wording for 'error' and 'offline'; a conflict reads the same either
 * way.
 */
export function saveStatus(state: SaveState, version: number, isBackedUp = false): SaveStatus {
  switch (state) {
    case 'saving':
      return { text: 'Speichert …', tone: 'gray' }
    case 'dirty':
      return { text: 'Änderungen …', tone: 'gray' }
    case 'error':
      return {
        text: isBackedUp ? 'Nicht gespeichert – auf diesem Gerät gesichert' : 'Nicht gespeichert',
        tone: 'rose',
      }
    case 'offline':
      return {
        text: isBackedUp ? 'Offline – auf diesem Gerät gesichert' : 'Offline – noch nicht gespeichert',
        tone: 'yellow',
      }
    case 'conflict':
      return { text: 'Konflikt', tone: 'rose' }
    // Takes the states not named above: version 3 gives "Version 3 · gespeichert", version 0 just
    // "Gespeichert".
    default:
      return { text: version > 0 ? `Version ${version} · gespeichert` : 'Gespeichert', tone: 'gray' }
  }
}
