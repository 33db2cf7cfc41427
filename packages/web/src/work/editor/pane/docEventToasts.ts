import { onScopeDispose, watch } from 'vue'
import { useToast } from '@/stores/toasts'
import type { MergeOutcome } from '../model/merge'
import type { EditorDocEvent } from './paneTypes'

const FIELD_NAMES: Partial<Record<string, string>> = {
  title: 'Titel',
  recipient: 'Empfänger',
  subject: 'Betreff',
  date: 'Datum',
  number: 'Nummer',
  vatRate: 'Steuersatz',
}

/** A sentence for each thing that the user has to look at after a merge. */
function thingsToCheck({ conflicts, joinedPositions, keptMine }: MergeOutcome): string[] {
  const places = conflicts === 1 ? '1 Stelle' : `${conflicts} Stellen`
  const fields = [...new Set(keptMine.map((key) => FIELD_NAMES[key] ?? 'Angaben zum Dokument'))].join(', ')
  return [
    conflicts > 0 && `An ${places} stehen beide Fassungen untereinander (fett markiert) – bitte prüfen.`,
    joinedPositions &&
      'In den Positionen stehen die Änderungen von euch beiden – bitte Zeilen und Summe prüfen.',
    fields !== '' && `${fields} habt ihr beide geändert – dort gilt jetzt Deine Fassung.`,
  ].filter((sentence) => sentence !== false)
}

function tellMerged(outcome: MergeOutcome): number {
  const toast = useToast()
  const toCheck = thingsToCheck(outcome)
  if (toCheck.length > 0) return toast.info(`Zusammengeführt. ${toCheck.join(' ')}`, { duration: 0 })
  return toast.success(
    outcome.tookTheirs > 0
      ? 'Zusammengeführt – die Änderungen der anderen sind drin, Deine auch.'
      : 'Zusammengeführt.',
  )
}

/** Gives the function that tells the user what has happened to the document, for as long as its pane is open. */
export function useDocEventToasts(isInConflict: () => boolean, reload: () => void) {
  const toast = useToast()
  let isOpen = true
  let conflictToast: number | undefined
  let mergeToast: number | undefined

  // Its button takes unsaved changes off the page, so it must not outlast the conflict.
  function closeConflictToast() {
    if (conflictToast !== undefined) toast.dismiss(conflictToast)
  }
  onScopeDispose(() => {
    isOpen = false
    closeConflictToast()
  })
  watch(isInConflict, (isIn) => isIn || closeConflictToast(), { flush: 'sync' })

  return (event: EditorDocEvent) => {
    if (!isOpen) return
    switch (event.type) {
      case 'conflict':
        conflictToast = toast.error('Jemand hat dieses Dokument inzwischen geändert.', {
          duration: 0,
          action: { label: 'Neu laden', onClick: reload },
        })
        break
      case 'error':
        toast.error(event.message || 'Speichern hat nicht geklappt.')
        break
      case 'saved-restored':
        toast.success('Wiederhergestellt und gespeichert.')
        break
      case 'reloaded':
        toast.success('Neu geladen – Du siehst jetzt die aktuelle Fassung.')
        break
      case 'merged':
        // The former one stays until it is pressed, and would pile up over the text.
        if (mergeToast !== undefined) toast.dismiss(mergeToast)
        mergeToast = tellMerged(event)
    }
  }
}
