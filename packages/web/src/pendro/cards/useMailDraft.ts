import type { MailDraftCardData } from '@vandrel/shared/wire/cards'
import type { MailDraft } from '@vandrel/shared/wire/mail'
import { reactive, ref, shallowRef } from 'vue'
import { explainFailure, isAbortError, isApiError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { chatApi } from '@/api/tables/chatApi'
import { ownedStorage } from '@/offline/ownedStorage'
import { useToast } from '@/stores/toasts'

/** Without any answer the message speaks of a connection too, but means the network and not the mailbox. */
const isMailboxMissing = (failure: unknown) =>
  isApiError(failure) &&
  failure.status !== 0 &&
  ([409, 412].includes(failure.status) || /verbind|microsoft/i.test(failure.message))

const MOST_SENT_KEPT = 200

/** The stored conversation doesn't tell that a card's mail has gone out, so the device keeps the ids of those cards. */
const sentCards = ownedStorage('vandrel.sentMailCards', (stored) => (Array.isArray(stored) ? stored : null))
const wasSent = (cardId: string) => sentCards.read()?.includes(cardId) ?? false
const noteSent = (cardId: string) =>
  sentCards.write([...(sentCards.read() ?? []), cardId].slice(-MOST_SENT_KEPT))

/** By the id of their card. They outlast it: who leaves the conversation and comes back finds the mail as it stands. */
const mails = new Map<string, ReturnType<typeof createMail>>()
onSessionEnd(() => mails.clear())

export function useMailDraft(card: MailDraftCardData) {
  const mail = mails.get(card.id) ?? createMail(card)
  mails.set(card.id, mail)
  return mail
}

/** A mail's way from the card into the mailbox and out of it. The draft is made once; sending uses it. */
function createMail(card: MailDraftCardData) {
  const toast = useToast()

  const fields = reactive({
    to: card.to ?? '',
    cc: card.cc ?? '',
    subject: card.subject ?? '',
    body: card.body ?? '',
  })
  const draft = shallowRef<MailDraft | null>(null)
  const phase = ref<'draft' | 'send' | null>(null)
  const isConfirming = ref(false)
  const isSent = ref(wasSent(card.id))
  const isUnsure = ref(false)
  const failure = ref<{ text: string; needsConnection: boolean } | null>(null)

  async function during(next: 'draft' | 'send', work: () => Promise<void>) {
    if (phase.value) return
    phase.value = next
    failure.value = null
    isUnsure.value = false
    try {
      await work()
    } catch (error) {
      if (isAbortError(error)) return
      failure.value = {
        text: explainFailure(error),
        needsConnection: next === 'draft' && isMailboxMissing(error),
      }
    } finally {
      phase.value = null
    }
  }

  const makeDraft = () =>
    during('draft', async () => {
      const { to, cc, subject, body } = fields
      draft.value = await chatApi.createMailDraft({
        to,
        cc: cc.trim() || undefined,
        subject,
        body,
        attachmentDocumentIds: card.attachmentIds?.length ? card.attachmentIds : undefined,
        replyToMessageId: card.replyToMessageId || undefined,
      })
      const missing = draft.value.missing?.length
      if (!missing) return
      toast.info(`${missing} Anhang konnte nicht mit – bitte in Outlook prüfen.`)
      isConfirming.value = false // the yes was for the mail with its attachments
    })

  async function send() {
    if (!draft.value) await makeDraft()
    const id = draft.value?.id
    if (!id || !isConfirming.value) return
    await during('send', async () => {
      isUnsure.value = !(await chatApi.sendMailDraft(id))
      isConfirming.value = false
      if (isUnsure.value) return
      noteSent(card.id)
      isSent.value = true
      toast.success('Mail gesendet.')
    })
  }

  return { fields, draft, phase, isConfirming, isSent, isUnsure, failure, makeDraft, send }
}
