import type { LibraryAction } from '@vandrel/shared/wire/actions'
import { isKnownFailure } from '@/api/errors'
import { reportUnless } from '@/platform/failures'
import { useActionsStore } from '@/stores/automation/actions'
import { toastError, useToast } from '@/stores/toasts'

async function orToast(change: () => Promise<void>) {
  try {
    await change()
  } catch (failure) {
    toastError(failure)
    reportUnless(failure, isKnownFailure)
  }
}

const HIDDEN_NOTE = ' – unter „Ausgeblendet“ holst Du sie zurück'

/**
 * Stars actions and switches them on and off, and says so. With `showsWay` it tells where a hidden one can be found,
 * and a star brings it back.
 */
export function useActionMarks({ showsWay = false } = {}) {
  const actions = useActionsStore()
  const toast = useToast()

  const setActive = ({ id, title }: LibraryAction, on: boolean) =>
    orToast(async () => {
      await actions.setHidden(id, !on)
      toast.success(
        on ? `„${title}“ ist wieder aktiv.` : `„${title}“ ausgeblendet${showsWay ? HIDDEN_NOTE : ''}.`,
      )
    })

  const toggleFavorite = ({ id, title }: LibraryAction) =>
    orToast(async () => {
      const isFavorite = await actions.toggleFavorite(id)
      if (showsWay && isFavorite && actions.isHidden(id)) await actions.setHidden(id, false)
      toast.success(isFavorite ? `„${title}“ gemerkt.` : `„${title}“ aus den Favoriten genommen.`)
    })

  return { setActive, toggleFavorite }
}
