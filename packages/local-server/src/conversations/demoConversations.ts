/*
 * Fills the demo with conversations that look as if they had taken place over the past days. Each
 * question is stored with a time in the past and answered on the spot, without a run, so nothing
 * is streamed and no answer stays `running`.
 */
import { caseNamed } from '../cases/cases'
import type { Session } from '../core/session'
import type { Demo } from '../core/subject'
import { QUESTIONS } from '../pendro/answer'
import { answerQuestion } from '../pendro/answerQuestion'
import {
  addQuestion,
  conversations,
  keepAnswer,
  startConversation,
  type StoredConversation,
} from './conversations'

const HOUR_MS = 3_600_000

/** The answers are the ones that Pendro really gives on the demo's papers. */
function talk(
  session: Session,
  hoursAgo: number,
  questions: [string, ...string[]],
  details: Partial<StoredConversation> = {},
) {
  const { id } = startConversation(session, { text: questions[0] })
  for (const [at, text] of questions.entries()) {
    // Questions of one talk lie a minute apart: with `hoursAgo` 26, the second was asked 25 hours
    // and 59 minutes ago.
    const askedAt = new Date(Date.now() - hoursAgo * HOUR_MS + at * 60_000).toISOString()
    keepAnswer(session, addQuestion(session, id, { text }, askedAt), answerQuestion(session, { text }))
  }
  conversations(session).patch(id, details)
}

export function addDemoConversations({ owner, admin }: Demo) {
  // Throws when the project has no case, so the demo's cases must exist before.
  const about = (project: string) => ({ caseId: caseNamed(owner, project)!.id })
  talk(owner, 9 * 24, [QUESTIONS.byMonth, QUESTIONS.bySender], { title: 'Unsere Ausgaben', pinned: true })
  talk(owner, 3 * 24, ['Finde alles zu Praxis Lindner'], {
    title: 'Unterlagen Praxis Lindner',
    ...about('Praxis Lindner'),
  })
  talk(owner, 26, [QUESTIONS.openInvoices, QUESTIONS.invoiceCard], { title: 'Rechnungslauf' })
  talk(owner, 2, ['Leg eine Aufgabe an: Eichenmuster für Frau Hofer bestellen, in 3 Tagen'], {
    title: 'Eichenmuster für Frau Hofer',
    ...about('Küche Hofer'),
  })
  talk(admin, 5, ['Such Verträge'], { title: 'Laufende Verträge' })
}
