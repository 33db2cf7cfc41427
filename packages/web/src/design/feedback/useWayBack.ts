import { onScopeDispose } from 'vue'
import { useToast } from '@/stores/toasts'
import { undoBy } from './undoBy'

/** For a form that lets go of a photo or a page at one tap: offers it again, until the form is sent or closed. */
export function useWayBack() {
  const toast = useToast()
  const offers: number[] = []
  const endOffers = () => offers.splice(0).forEach(toast.dismiss)
  onScopeDispose(endOffers)

  return {
    offerBack: (text: string, putBack: () => unknown) =>
      void offers.push(
        toast.info(
          text,
          undoBy(async () => putBack()),
        ),
      ),
    endOffers,
  }
}
