/*
 * Writes the body of the letters a contractor sends to the client of a project, and finds out how
 * that client is addressed. The kind of the request picks the wording, and the user's own lines
 * are set between fixed opening and closing sentences. Rule, warranty end and hours come from the
 * neighbouring modules, so a letter names the same warranty end as the deadline planned with it.
 */
import { formatEur, formatIsoDate, recipientText, type RichTextNode } from '@vandrel/shared'
import type { Session } from '../core/session'
import { editorDocs } from '../editor/editorDocs'
import { acceptanceRuleOf, detailsOf } from './contract'
import { warrantyEndOf, type DatedRequest } from './noticePlans'
import { weekHours } from './weekHours'

/** The client as the project's latest offer or letter addresses them, else by the name in its details. */
export function clientOf(session: Session, caseId: string): string {
  const written = editorDocs(session)
    .where('caseId', caseId)
    .filter(({ kind }) => kind === 'offer' || kind === 'invoice')
    .map(({ meta }) => recipientText(meta.recipient))
  // Takes the last document in table order that has a recipient at all, so a newer one with an
  // empty recipient does not hide an older address.
  return written.findLast(Boolean) ?? detailsOf(session, caseId).bauherr ?? ''
}

/** What stands between salutation and greeting. */
export function letterText(
  session: Session,
  caseId: string,
  request: DatedRequest,
): (RichTextNode | string)[] {
  const { kind, text, location, start, amount, abnahme } = request
  const date = formatIsoDate(request.date)
  const place = location ? `Betroffen ist: ${location}.` : ''
  // The place goes last. Empty lines are dropped, which also removes the place when no location
  // was given.
  const said = [...text.split('\n'), place].map((line) => line.trim()).filter(Boolean)
  switch (kind) {
    case 'behinderung':
      return [
        `hiermit zeigen wir Ihnen gemäß § 6 Abs. 1 VOB/B an, dass wir seit dem ${date} in der Ausführung unserer Leistungen behindert sind:`,
        ...said,
        'Die Ausführungsfristen verlängern sich entsprechend. Bitte sorgen Sie für Abhilfe. Sobald die Behinderung entfallen ist, nehmen wir die Arbeiten wieder auf und geben Ihnen Bescheid.',
      ]
    case 'bedenken':
      return [
        'gegen die vorgesehene Art der Ausführung melden wir gemäß § 4 Abs. 3 VOB/B Bedenken an:',
        ...said,
        'Bitte teilen Sie uns schriftlich mit, wie wir weiterarbeiten sollen. Bis dahin können wir für daraus entstehende Mängel nicht einstehen.',
      ]
    // Estimate and start are each optional; a missing one, or an amount of 0, leaves out its
    // sentence.
    case 'nachtrag':
      return [
        'für die folgende zusätzliche oder geänderte Leistung kündigen wir gemäß § 2 Abs. 5 und 6 VOB/B eine zusätzliche Vergütung an:',
        ...said,
        ...(amount ? [`Die Mehrkosten schätzen wir auf ${formatEur(amount)} netto.`] : []),
        ...(start
          ? [`Wir wollen am ${formatIsoDate(start)} beginnen. Bitte beauftragen Sie die Leistung vorher.`]
          : []),
      ]
    // The hours are looked up with the unformatted date of the request, since the formatted one is
    // only for reading.
    case 'stundenlohn':
      return [
        'beigefügt erhalten Sie gemäß § 15 Abs. 3 VOB/B die Stunden dieser Woche mit der Bitte um Unterschrift und Rückgabe binnen 6 Werktagen:',
        ...said,
        weekHours(session, caseId, request.date),
      ]
    // Takes the remaining kinds. Only a demand names the acceptance rule and asks for an
    // appointment; otherwise the acceptance is confirmed, and only then is there a day from which
    // the end of the warranty can be told.
    default:
      return [
        abnahme === 'verlangt'
          ? `unsere Leistung ist seit dem ${date} fertiggestellt. Wir verlangen die Abnahme gemäß ${acceptanceRuleOf(session, caseId)} und bitten um einen Termin binnen 12 Werktagen.`
          : `hiermit bestätigen wir die Abnahme unserer Leistung am ${date}.`,
        ...said,
        ...(abnahme === 'verlangt'
          ? []
          : [`Die Gewährleistung endet am ${formatIsoDate(warrantyEndOf(session, caseId, request.date))}.`]),
      ]
  }
}
