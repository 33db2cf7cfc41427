/*
 * Answers the request to fill in a form with a form card that already holds what is known, taking
 * the case from the scope if there is one. It returns null unless an active form of that name has
 * a usable schema.
 */
import type { FormCardData } from '@vandrel/shared/wire/cards'
import { forms, isUsableSchema } from '../forms/forms'
import { prefillOf } from '../forms/prefill'
import { newCard, plain, type Rule } from './answer'

/** "Formular „Urlaubsantrag“ ausfüllen", as the chat's own list of forms asks it. */
export const fillForm: Rule = ({ session, text, scope }) => {
  // Upper or lower case matters in the name, though not around it.
  const name = /^formular „(.+)“ ausfüllen/i.exec(text.trim())?.[1]
  const form = forms(session).find((one) => one.status === 'active' && one.name === name)
  if (!form || !isUsableSchema(form.schema)) return null
  const { values: prefill } = prefillOf(session, form.schema, scope?.caseId ?? undefined)
  return {
    sources: [],
    text: `Hier ist das Formular „${plain(form.name)}“. Was ich schon weiß, habe ich eingetragen.`,
    cards: [newCard<FormCardData>('form', { formId: form.id, prefill })],
  }
}
