/*
 * Checks the way of a filing rule through its editor: which fields are reported as wrong, what is
 * sent for a filled form, and the sentence that sums a rule up. The cases start from the empty
 * form and change just the fields that matter.
 */
import type { MailRuleBody } from '@vandrel/shared/wire/mail'
import { expect, it } from 'vitest'
import { emptyRuleForm, ruleFormToPayload, ruleSummary, validateRuleForm } from './ruleForm'

const form = (fields: Partial<ReturnType<typeof emptyRuleForm>>) => ({ ...emptyRuleForm(), ...fields })

// Object.keys lists errors in the order in which they were set, so the expected names must follow
// the order of the checks. The last tag has 41 letters, one more than allowed.
it.each([
  ['nothing', {}, ['name', 'senderPattern']],
  ['blanks as sender', { name: 'Vogt', senderPattern: ' ' }, ['senderPattern']],
  ['a folder in place of the sender', { name: 'Vogt', outlookFolderId: 'f' }, []],
  ['a tag that is too long', { name: 'V', senderPattern: 'v', tags: `a, ${'b'.repeat(41)}` }, ['tags']],
])('checks a form with %s', (_case, fields, wrong) => {
  expect(Object.keys(validateRuleForm(form(fields)))).toEqual(wrong)
})

it('sends no name of a folder that was taken back, and null for what is empty', () => {
  // The folder's name is still in the form but its id is empty, as after taking the choice back.
  const typed = form({
    name: ' Vogt ',
    outlookFolderName: 'Rechnungen',
    senderPattern: 'Vogt <info@vogt.example> ',
  })
  expect(ruleFormToPayload(typed)).toMatchObject({
    name: 'Vogt',
    outlookFolderId: null,
    outlookFolderName: null,
    senderPattern: 'info@vogt.example',
    subjectContains: null,
  })
})

it.each<[Partial<MailRuleBody>, string]>([
  [
    { outlookFolderName: 'Rechnungen', subjectContains: 'Rechnung' },
    'Ordner „Rechnungen“ · Betreff enthält „Rechnung“ → Nur Anhänge (Vandrel sortiert)',
  ],
  [
    { senderPattern: '@vogt.example', scope: 'all', targetFolderId: 'f' },
    'Posteingang · von @vogt.example → Mail und Anhänge in „Belege“',
  ],
  [
    { senderPattern: 'Vogt', targetFolderId: 'gone' },
    'Posteingang · von Vogt → Nur Anhänge (Vandrel sortiert)',
  ],
])('sums up %j', (rule, summary) => {
  // The payload of the empty form supplies nulls and the scope 'attachments'. The folder 'gone'
  // has no label, so its summary reads as if no target were set.
  const whole = { ...ruleFormToPayload(emptyRuleForm()), ...rule }
  expect(ruleSummary(whole, (id) => (id === 'f' ? 'Belege' : undefined))).toBe(summary)
})
