import { watch } from 'vue'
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

/**
 * When the server ends a session, the screens go with all that was being typed there. The function given back
 * notes it before that; once the same user is back, they can copy it. It never leaves the memory of this page.
 */
export function keepTypedText(): () => void {
  const toast = useToast()
  let noted: { userId: string; text: string } | null = null

  async function copy(text: string) {
    if (await copyText(text)) toast.success('Kopiert. Du kannst den Text jetzt einfügen.')
    else offer(text)
  }

  const offer = (text: string) =>
    toast.info('Du warst abgemeldet. Was Du gerade getippt hattest, ist noch da.', {
      duration: 0,
      isOnlyCopy: true,
      action: { label: 'Kopieren', onClick: () => void copy(text) },
    })

  watch(sessionOwner, (owner) => {
    if (!owner || !noted) return
    if (owner.userId === noted.userId) offer(noted.text)
    noted = null
  })

  return () => {
    const text = describe(typedFields())
    const userId = sessionOwner()?.userId
    if (text && userId) noted = { userId, text }
  }
}
