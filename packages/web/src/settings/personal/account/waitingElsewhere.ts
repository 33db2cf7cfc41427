/*
 * Gathers from the stores and outboxes on this device what the server doesn't have yet, and words
 * it for the signed-in user. `waitingElsewhere` counts everything beside the current offline queue
 * and sorts it by whether it belongs to this firm or another. `waitingHere` adds the queue's own
 * counts and joins all of it into one line. With `isLeavingSpace`, work for other firms is left
 * out, which is how a switch of space differs from signing out.
 */
import { isLeftInOtherFirm, isOfCurrentTenant, isSameOwner, sessionOwner } from '@/api/session'
import { getFormOutbox } from '@/automation/forms/outbox/formOutbox'
import { leftPages } from '@/papers/scanner/pages/leftPages'
import { counted } from '@/platform/format'
import { ignoring, isStorageFailure } from '@/platform/failures'
import { useChatStore } from '@/stores/chat'
import { useOfflineStore } from '@/stores/offline'
import { photosForOtherFirms, waitingPhotos } from '@/stores/uploads/photosAtHand'
import { bauOutbox } from '@/trades/construction/offline/bauOutbox'
import { draftsOfUser } from '@/work/editor/model/localDraft'
import { waitingNoteOps } from '@/work/notes/sync/noteSync'
import { defaultOutboxStore } from '@/work/team/store/outboxRecords'
import { queueStateText } from './offlineQueue'

/** What else of the signed-in user the server doesn't have yet: "1 Formular", "2 Nachrichten ans Team". */
export async function waitingElsewhere(isLeavingSpace = false): Promise<string[]> {
  // Without an owner nothing can be ascribed to anybody, so the list is empty. The owner is read
  // once, before the waiting begins, and serves both the notes and the messages below.
  const owner = sessionOwner()
  if (!owner) return []
  // The sources don't depend on each other and are read side by side. The names on the left follow
  // the order of the calls, so a new source has to be added at the same place in both lists.
  const [captures, otherPhotos, pages, photos, notes, drafts, messages] = await Promise.all([
    useOfflineStore().countForOtherFirms(),
    photosForOtherFirms(),
    leftPages(),
    waitingPhotos(),
    waitingNoteOps(owner.userId),
    draftsOfUser(),
    defaultOutboxStore().all().catch(ignoring(isStorageFailure)),
  ])
  // The outbox holds messages of more than one owner, so they are filtered here. The fallback
  // covers a read that failed and left no list.
  const ownMessages = (messages ?? []).filter((message) => isSameOwner(message, owner))
  const letters = drafts.filter(isOfCurrentTenant)
  const [forms, site] = [getFormOutbox(), bauOutbox()]
  // Each row is a count with its singular and plural, in the order in which `counted` takes them.
  const forOtherFirms: [number, string, string][] = [
    [captures, 'Erfassung für eine andere Firma', 'Erfassungen für eine andere Firma'],
    [otherPhotos.length, 'Foto für eine andere Firma', 'Fotos für eine andere Firma'],
    [forms.countForOtherFirms(), 'Formular für eine andere Firma', 'Formulare für eine andere Firma'],
    [
      site.countForOtherFirms(),
      'Baustellen-Eintrag für eine andere Firma',
      'Baustellen-Einträge für eine andere Firma',
    ],
    [
      drafts.filter((draft) => draft.tenantId && !isOfCurrentTenant(draft)).length,
      'Schreiben für eine andere Firma',
      'Schreiben für eine andere Firma',
    ],
    [
      (messages ?? []).filter(isLeftInOtherFirm).length,
      'Nachricht an ein anderes Team',
      'Nachrichten an ein anderes Team',
    ],
  ]
  // The order here is the order in the text: what waits for other firms comes first, then what
  // belongs to this one.
  const parts: typeof forOtherFirms = [
    ...(isLeavingSpace ? [] : forOtherFirms),
    [pages.length, 'Seite in der Kamera', 'Seiten in der Kamera'],
    [photos.length, 'Foto zu einem Eintrag', 'Fotos zu Einträgen'],
    [forms.count(), 'Formular', 'Formulare'],
    [site.list().length, 'Eintrag von der Baustelle', 'Einträge von der Baustelle'],
    [notes.length, 'Änderung an Notizen', 'Änderungen an Notizen'],
    [letters.length, 'Schreiben mit Änderungen', 'Schreiben mit Änderungen'],
    [ownMessages.length, 'Nachricht ans Team', 'Nachrichten ans Team'],
    [useChatStore().pendingCount, 'Frage an Pendro', 'Fragen an Pendro'],
  ]
  // Rows with a count of 0 drop out, so an empty list means that nothing waits. A row of 1 and
  // 'Formular' becomes "1 Formular".
  return parts.filter(([count]) => count > 0).map((part) => counted(...part))
}

/** All that the server doesn't have yet, in a line; null when it has everything. */
export async function waitingHere(isLeavingSpace = false): Promise<string | null> {
  // These two are not part of `waitingElsewhere`, which counts captures only for other firms.
  // Failed ones count as well, since the server doesn't have them either.
  const { pendingCount, failedCount } = useOfflineStore()
  const elsewhere = await waitingElsewhere(isLeavingSpace)
  const isAllSent = pendingCount + failedCount + elsewhere.length === 0
  // The null matters to callers, who take any text as a reason to ask or to warn. `queueStateText`
  // would give a sentence even for an empty queue.
  return isAllSent ? null : queueStateText(pendingCount, failedCount, elsewhere)
}
