/*
 * Turns what the server says about trash, legal holds and purge decisions into German sentences
 * for the reader. The functions are pure: they take a wire object and return text, and leave out
 * the parts whose values are empty.
 */
import type {
  LegalHold,
  PurgeDecision,
  PurgeDecisionResult,
  TrashState,
} from '@vandrel/shared/wire/documentRecord'
import { formatIsoDate } from '@vandrel/shared'
import { formatDate, formatDateTime } from '@/platform/time'
import type { ToastTone } from '@/stores/toasts'

export const BANK_ALERT_LABELS = new Map([
  ['iban_changed', 'Andere Bankverbindung als bisher'],
  ['iban_new', 'Erste Bankverbindung dieses Lieferanten'],
  ['iban_unconfirmed', 'Bankverbindung noch nicht geprüft'],
  ['iban_other_party', 'Bankverbindung gehört einem anderen Kontakt'],
  ['similar_name_new_iban', 'Ähnlicher Name, andere Bankverbindung'],
])

export function trashSentence({ deletedAt, deletedBy, reason, purgeReviewFrom }: TrashState) {
  // With neither person nor reason only `Seit …` remains. Each optional part brings its own
  // separator, so none is left dangling.
  const since = `Seit ${formatDateTime(deletedAt)}${deletedBy ? ` von ${deletedBy}` : ''}${reason ? ` · „${reason}“` : ''}`
  return `${since}. Ab ${formatIsoDate(purgeReviewFrom)} schlage ich es zum endgültigen Löschen vor – gelöscht wird nur, wenn Inhaber oder Verwaltung zustimmen.`
}

export function holdLine({ reason, scope, folderName, setAt, setBy }: LegalHold) {
  const folder = scope === 'folder' ? ` · für den Ordner ${folderName ?? ''}` : ''
  return `„${reason}“${folder} · seit ${formatDate(setAt)}${setBy ? ` von ${setBy}` : ''}`
}

/** What the server made of a decision in a purge review. */
export function purgeOutcome(
  decision: PurgeDecision,
  answer?: PurgeDecisionResult,
): { tone: ToastTone; text: string } {
  // An answer decides by its `ok`. Without one, only `delete` has failed: `keep` goes on to the
  // success text.
  const isFailed = answer ? answer.ok === false : decision === 'delete'
  if (isFailed) return { tone: 'error', text: answer?.message || 'Das ging gerade nicht.' }

  // Built on each call, because the text for `requested` prefers the message of this very answer.
  const texts = new Map([
    ['purged', 'Endgültig gelöscht. Der Eintrag im Protokoll bleibt.'],
    ['trashed', 'In den Papierkorb gelegt.'],
    [
      'requested',
      answer?.message || 'Vorgemerkt – endgültig gelöscht wird nach der Bestätigung einer zweiten Person.',
    ],
  ])
  // `keep` without an answer looks up an empty key, finds nothing and so gets the text for kept
  // documents.
  return {
    tone: 'success',
    text: texts.get(answer?.result ?? '') ?? 'Behalten. Ich frage in einem Jahr wieder.',
  }
}
