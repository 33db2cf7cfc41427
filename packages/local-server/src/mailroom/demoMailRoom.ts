/*
 * Fills the demo foundation with enough for each part of the mail room to show something. Groups
 * and their rules come first, then two letters whose titles contain one keyword each, then a
 * request without an answer. The suggestions are not stored here: they follow from the rules and
 * the letters once somebody asks for them.
 */
import { newlyKept } from '../core/collection'
import type { OtherDemos } from '../core/subject'
import { addPapers } from '../demo/addDemoPapers'
import { FIRMS } from '../demo/letterheads'
import { fact } from '../demo/printLetter'
import { dayAgo, paper } from '../demo/paperKinds'
import { inboxOf } from '../folders/folders'
import { groups } from '../groups/groups'
import { citizenRequests } from './citizenRequests'
import { rules } from './distribution'

const ADDRESS = ['Stiftung Lindenhof', 'Poststelle', '74348 Lauffen am Neckar']

/** Two departments with their keywords, post for each, and a citizen who waits for an answer. */
export function addDemoMailRoom({ owner, member }: OtherDemos['foundation']) {
  // The group has to exist before its rule, which refers to it by the new id. With no docTypes,
  // the rule fits by keyword alone.
  const add = (name: string, keywords: string[], userIds: string[]) => {
    const { id: groupId } = groups(owner).add({ ...newlyKept(), name, userIds })
    rules(owner).add({ groupId, keywords, docTypes: [] })
  }
  add('Bauamt', ['Bauantrag', 'Baugenehmigung'], [member.account.id])
  add('Bürgerbüro', ['Meldebescheinigung', 'Personalausweis'], [owner.account.id, member.account.id])

  // Lying in the inbox is enough to count as waiting, so the age of the letter does not matter for
  // a suggestion.
  const letter = (title: string, daysAgo: number, text: string[]) =>
    paper(
      'brief',
      { title, daysAgo, folder: inboxOf(owner).name },
      {
        from: FIRMS.kessler,
        to: ADDRESS,
        details: [['Datum', fact('letter_date', dayAgo(daysAgo))]],
        heading: title,
        text,
      },
    )
  addPapers(
    [owner, member],
    [
      letter('Unterlagen zum Bauantrag Gerbergasse', 1, [
        'anbei erhalten Sie die fehlenden Pläne zu unserem Bauantrag für den Anbau der Werkstatt.',
      ]),
      letter('Bitte um eine Meldebescheinigung', 2, [
        'für eine neue Mitarbeiterin brauchen wir eine Meldebescheinigung.',
      ]),
    ],
  )
  // Two days are 2 × 86,400,000 ms, counted back from the start, so the request looks recent
  // whenever the demo is set up.
  citizenRequests(owner).add({
    name: 'Erika Sommer',
    email: 'erika.sommer@post.example',
    betreff: 'Kaputte Laterne',
    anliegen: 'In der Kelterstraße ist seit zwei Wochen die Laterne vor der Nummer 8 dunkel.',
    createdAt: new Date(Date.now() - 2 * 86_400_000).toISOString(),
    answeredAt: null,
  })
}
