import { firstNameOf, PRODUCT_NAME } from '@vandrel/shared'

/** The assistant's id among those who type. */
const ASSISTANT_ID = 'pendro'
const THINKING = `${PRODUCT_NAME} denkt nach …`

const calledName = ({ userId, name }: { userId: string; name: string }) =>
  userId === ASSISTANT_ID ? PRODUCT_NAME : firstNameOf(name)

/** "Tobias tippt …" */
export function typingLine(typists: readonly { userId: string; name: string }[]): string {
  const [first, second] = typists
  if (!first) return ''
  if (typists.length > 2) return 'Mehrere tippen …'
  if (second) return `${calledName(first)} und ${calledName(second)} tippen …`
  return first.userId === ASSISTANT_ID ? THINKING : `${calledName(first)} tippt …`
}

/** Shown from the moment a question to the assistant is on its way. */
export const thinkingLine = THINKING
