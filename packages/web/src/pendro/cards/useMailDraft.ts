import type { MailDraftCardData } from '@vandrel/shared/wire/cards'
import type { MailDraft } from '@vandrel/shared/wire/mail'
import { isRecord } from '@vandrel/shared'
import { computed, effectScope, reactive, ref, shallowRef } from 'vue'
import { explainFailure, isAbortError, isApiError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { chatApi } from '@/api/tables/chatApi'
import { draftOf, isMailGone } from '@/api/tables/mailApi'
import { ownedStorage } from '@/offline/ownedStorage'
import { useMadeOnce } from '@/design/states/useMadeOnce'
import { useUnfinished } from '@/offline/useUnfinished'
import { isSameValue } from '@/platform/changedFields'
import { ignoring } from '@/platform/failures'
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

/**
 * The drafts whose sending has begun and had no answer yet, by the ids of their cards: an app that closed meanwhile
 * would offer to write and send the mail once more.
 */
const begunDrafts = ownedStorage('vandrel.begunMailCards', (stored) => (isRecord(stored) ? stored : null))

/** By the id of their card. They outlast it: who leaves the conversation and comes back finds the mail as it stands. */
const mails = new Map<string, ReturnType<typeof createMail>>()
onSessionEnd(() => mails.clear())

/** `madeAt` tells when the card's answer came, once it is known. */
export function useMailDraft(card: MailDraftCardData, madeAt: () => string | null | undefined) {
  const mail = mails.get(card.id) ?? createMail(card, madeAt)
  mails.set(card.id, mail)
  return mail
}

/** A mail's way from the card into the mailbox and out of it. The draft is made once; sending uses it. */
function createMail(card: MailDraftCardData, madeAt: () => string | null | undefined) {
  const toast = useToast()

  const proposed = {
    to: card.to ?? '',
    cc: card.cc ?? '',
    subject: card.subject ?? '',
    body: card.body ?? '',
  }
  const fields = reactive({ ...proposed })
  const draft = shallowRef<MailDraft | null>(null)
  const phase = ref<'draft' | 'send' | null>(null)
  const isConfirming = ref(false)
  const isSent = ref(wasSent(card.id))
  const wasSentBefore = ref(false)
  const begunId = ref(begunDrafts.read()?.[card.id])
  const isUnsure = computed(() => !!begunId.value && !isSent.value && !phase.value)
  const failure = ref<{ text: string; needsConnection: boolean } | null>(null)

  // As long as the mail, and not only as its card.
  effectScope(true).run(() =>
    useUnfinished({
      place: () => `mail card ${card.id}`,
      entered: () => (isSent.value || isSameValue(fields, proposed) ? null : { ...fields }),
      restore: (left) => !draft.value && !phase.value && Object.assign(fields, left),
    }),
  )

  async function during(next: 'draft' | 'send', work: () => Promise<void>) {
    if (phase.value) return
    phase.value = next
    failure.value = null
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

  function noteBegun(id?: string) {
    begunId.value = id
    begunDrafts.write({ ...begunDrafts.read(), [card.id]: id })
  }

  function finish() {
    noteSent(card.id)
    noteBegun()
    isSent.value = true
    isConfirming.value = false
    toast.success('Mail gesendet.')
  }

  /** It may have been changed in the mailbox. False when it is gone from there. */
  async function showAsItIs(id: string) {
    const mail = await chatApi.mail(id).catch(ignoring(isMailGone))
    if (!mail) return false
    draft.value = draftOf(mail)
    const { to, cc, subject = '' } = draft.value
    Object.assign(fields, { to: to.join(', '), cc: cc.join(', '), subject, body: mail.bodyText })
    return true
  }

  /** After a restart: it has gone, or stands in the mailbox as it was, and the next yes is for that. */
  async function findBegun(id: string) {
    if (await showAsItIs(id)) isConfirming.value = false
    else finish()
  }

  /** Opens the question, which has to name what will really be sent, and whether another device has sent it. */
  async function ask() {
    isConfirming.value = true
    if (begunId.value) return // the next yes looks for it
    await during('draft', async () => {
      const since = madeAt()
      if (draft.value) await showAsItIs(draft.value.id)
      else if (since)
        wasSentBefore.value = !!(await chatApi
          .hasSentMail(fields, Date.parse(since))
          .catch(ignoring(isApiError)))
    })
    if (failure.value) isConfirming.value = false
  }

  const create = useMadeOnce(() => card.id, chatApi.createMailDraft)
  const makeDraft = () =>
    during('draft', async () => {
      if (typeof begunId.value === 'string') return findBegun(begunId.value)
      const { to, cc, subject, body } = fields
      draft.value = await create({
        to,
        cc: cc.trim() || undefined,
        subject,
        body,
        attachmentDocumentIds: card.attachmentIds?.length ? card.attachmentIds : undefined,
        replyToMessageId: card.replyToMessageId || undefined,
      })
      const missing = draft.value.missing?.length
      if (!missing) return
      toast.info(`${missing} Anhang konnte nicht mit – bitte in Outlook prüfen.`, { duration: 0 })
      isConfirming.value = false // the yes was for the mail with its attachments
    })

  async function send() {
    if (!draft.value) await makeDraft()
    const id = draft.value?.id
    if (!id || !isConfirming.value) return
    await during('send', async () => {
      noteBegun(id)
      const hasGone = await chatApi.sendMailDraft(id).catch((refusal) => {
        if (!isAbortError(refusal)) noteBegun()
        throw refusal
      })
      if (hasGone) finish()
      else isConfirming.value = false
    })
  }

  return {
    fields,
    draft,
    phase,
    isConfirming,
    isSent,
    wasSentBefore,
    isUnsure,
    failure,
    makeDraft,
    ask,
    send,
  }
}
