import type { NewBauDefect } from '@vandrel/shared/wire/construction'
import type { SpokenDefect } from './parseDefectText'

export const LONGEST_TITLE = 300

/** Adds what was said to a form: the title goes on, the other fields are filled only while they are empty. */
export function addDictated<Form extends NewBauDefect>(form: Form, said: SpokenDefect): Form {
  return {
    ...form,
    title: [form.title.trim(), said.title].filter(Boolean).join(' ').slice(0, LONGEST_TITLE),
    location: form.location || said.location,
    trade: form.trade || said.trade,
    contractor: form.contractor || said.contractor,
    dueDate: form.dueDate || said.dueDate || null,
  }
}
