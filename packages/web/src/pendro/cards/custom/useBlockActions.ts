/*
 * Carries out the action of a block through the host: an `open` action navigates, any other asks a
 * question in the chat.
 */
import type { CustomCardAction, CustomCardRow } from '@vandrel/shared/wire/customCards'
import { isInternalHref } from '@/platform/links'
import { useCardActions } from '../context'
import { fillCardSlots } from './fillCardSlots'

/** What the blocks of a custom card ask of the screen around it. */
export function useBlockActions() {
  const host = useCardActions()

  // Only questions wait for a busy host; opening a page stays possible meanwhile.
  const isBlocked = ({ kind }: CustomCardAction) => kind === 'ask' && host.isBusy()

  function run(action: CustomCardAction, values: CustomCardRow = {}) {
    if (action.kind === 'open') {
      if (isInternalHref(action.route)) host.navigate(action.route)
    } else if (!host.isBusy()) {
      // The values of the row or form go into the slots first, and a question that ends up empty
      // is not asked.
      const question = fillCardSlots(action.text, values)
      if (question) host.ask(question)
    }
  }

  const openDocument = (documentId: string) => host.openCanvas({ kind: 'document', documentId })

  return { isBlocked, run, openDocument }
}
