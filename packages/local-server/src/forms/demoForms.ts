/*
 * Gives a demo firm the active forms of one pack and two submissions that look several days old.
 * The owner's session adds the forms before the member's session fills any in, because a
 * submission looks its form up by name. The papers go through takeSubmission and are dated back
 * afterwards.
 */
import { addDays, todayIso, type FormValues } from '@vandrel/shared'
import { caseNamed } from '../cases/cases'
import { newlyKept } from '../core/collection'
import { wholeFirm, type Session } from '../core/session'
import type { Demo } from '../core/subject'
import { documents } from '../documents/documents'
import { Input } from '../http/input'
import { loadPacks } from '../packs/packs'
import { forms, submissions } from './forms'
import { takeSubmission } from './submit'

/** The forms of a carpenter's firm, two of them filled in last week. */
export async function addDemoForms({ owner, member }: Demo) {
  const { bau } = await loadPacks()
  for (const schema of bau.forms) {
    forms(owner).add({
      ...newlyKept(),
      packKey: `${bau.id}/${schema.title}`,
      name: schema.title,
      description: schema.description,
      schema,
      status: 'active',
    })
  }

  // The member's own name stands in the first row of hours, so the report fits the account that
  // hands it in.
  const name = member.account.name
  // The 6 here and the -6 in the date belong together: one ages the paper, the other its contents.
  await fillIn(member, 'Regiebericht', 6, {
    project: 'Küche Hofer',
    date: addDays(todayIso(), -6),
    leistung: 'Sockelleisten nachgesetzt, Arbeitsplatte am Fenster ausgeklinkt.',
    stunden: [
      { name, stunden: 5.5, art: 'Facharbeiter' },
      { name: 'Emma Roth', stunden: 4, art: 'Azubi' },
    ],
    mit_material: true,
    material: [{ bezeichnung: 'Sockelleiste Eiche, geölt', menge: 7.5, einheit: 'm' }],
    unterschrift_ag: 'Petra Hofer',
  })
  await fillIn(member, 'Aufmaß', 5, {
    project: 'Praxis Lindner',
    measure_date: addDays(todayIso(), -5),
    reference: 'LV 3.2',
    positions: '14,20 m Wandpaneel Esche\n6 Stk Innentür 86 × 198 cm',
    unterschrift: 'Dr. Ute Lindner',
  })
}

/**
 * Hands in one form as if daysAgo days had passed. The title has to equal a form's name, since the
 * first match is used unchecked.
 */
async function fillIn(session: Session, title: string, daysAgo: number, data: FormValues) {
  const form = forms(session).where('name', title)[0]!
  const caseId = caseNamed(session, String(data.project))?.id
  const { document } = await takeSubmission({ session, state: 'BW' }, form, new Input({ data, caseId }))

  // Six days are 6 * 24 * 3,600,000 = 518,400,000 milliseconds before now.
  const createdAt = new Date(Date.now() - daysAgo * 24 * 3_600_000).toISOString()
  const firm = wholeFirm(session)
  documents(firm).patch(document.id, { createdAt, receivedAt: createdAt })
  for (const { id } of submissions(firm).where('documentId', document.id))
    submissions(firm).patch(id, { createdAt })
}
