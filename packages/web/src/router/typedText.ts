import { nextTick, watch } from 'vue'
import { sessionOwner } from '@/api/session'
import { copyText } from '@/platform/clipboard'
import { useToast } from '@/stores/toasts'

type Field = HTMLInputElement | HTMLTextAreaElement

const isTextField = (target: EventTarget | null): target is Field =>
  target instanceof HTMLTextAreaElement ||
  (target instanceof HTMLInputElement && ['text', 'email', 'tel', 'url'].includes(target.type))

/** A password is a plain text while it is shown; a code is worth nothing later. */
const isSecret = (field: Field) => !!field.closest('.e-password') || field.autocomplete === 'one-time-code'

const labelOf = (field: Field) =>
  (field.labels?.[0]?.textContent ?? field.ariaLabel ?? '').replace(/[\s*]+$/, '').trim()

/** Several fields are told apart by their labels. */
function describe(fields: readonly Field[]): string {
  const [first, ...others] = fields
  if (!first || others.length === 0) return first?.value ?? ''
  return fields.map((field) => `${labelOf(field)}: ${field.value}`).join('\n')
}

const typedInto = new Set<Field>()

/** Notes which fields the user types into, for as long as the page lives. */
document.addEventListener('input', ({ target }) => {
  for (const field of typedInto) if (!field.isConnected) typedInto.delete(field)
  if (isTextField(target) && !isSecret(target)) typedInto.add(target)
})

const typedFields = () => [...typedInto].filter((field) => field.isConnected && field.value.trim())

/** Whether something that the user has typed stands in a field: a new load of the page would lose it. */
export const hasTypedText = () => typedFields().length > 0

/** For a text that the device keeps until then. */
interface CopyOffer {
  onCopied?: () => void
  onDiscard?: () => void
}

async function copy(message: string, text: string, offer?: CopyOffer) {
  if (!(await copyText(text))) return offerToCopy(message, text, offer)
  useToast().success('Kopiert. Du kannst den Text jetzt einfügen.')
  offer?.onCopied?.()
}

/** For a text that has no place any more. */
export function offerToCopy(message: string, text: string, offer?: CopyOffer) {
  useToast().info(message, {
    duration: 0,
    isOnlyCopy: true,
    onDiscard: offer?.onDiscard,
    action: { label: 'Kopieren', onClick: () => void copy(message, text, offer) },
  })
}

export const offerTypedText = (reason: string, text: string) =>
  offerToCopy(`${reason} Was Du gerade getippt hattest, ist noch da.`, text)

/** For a screen whose record is suddenly gone: called with the change that takes it away, it offers what was typed there. */
export async function rescueTypedText(reason: string) {
  const fields = typedFields()
  await Promise.resolve() // the screen may hear of the change only after this: until then there is no tick to wait for
  await nextTick()
  const text = describe(fields.filter((field) => !field.isConnected))
  if (text) offerTypedText(reason, text)
}

/**
 * When the server ends a session, the screens go with all that was being typed there. The function given back
 * notes it before that; once the same user is back, they can copy it. It never leaves the memory of this page.
 */
export function keepTypedText(): () => void {
  let noted: { userId: string; text: string } | null = null

  watch(sessionOwner, (owner) => {
    if (!owner || !noted) return
    if (owner.userId === noted.userId) offerTypedText('Du warst abgemeldet.', noted.text)
    noted = null
  })

  return () => {
    const text = describe(typedFields())
    const userId = sessionOwner()?.userId
    if (text && userId) noted = { userId, text }
  }
}
