/*
 * Builds the developers' handbook as one HTML page from the fixed German texts in CHAPTERS. Each
 * chapter becomes a heading followed by its lines, and pageHtml wraps the whole. Since pageHtml
 * takes its body as markup, all chapter text is escaped here first.
 */
import type { DevHandbook } from '@vandrel/shared/wire/operator'
import { escapeHtml, pageHtml } from './html'

/** A chapter's lines are paragraphs; those that begin with "$ " are commands. */
const CHAPTERS: [title: string, ...lines: string[]][] = [
  [
    'Starten und neu beginnen',
    'Der Server liefert den gebauten Client aus und hält alles in einem Datenordner.',
    '$ npm start',
    'Mit leerem Datenordner und frischer Demo-Firma beginnst Du so:',
    '$ npm start -- --fresh',
  ],
  [
    'Datenordner',
    'Alle Datensätze stehen in journal.ndjson, die Dateien der Firmen unter files, ihre Vorschaubilder unter thumbs.',
    'Zum Sichern hältst Du den Server an und kopierst den ganzen Ordner. secrets.json gehört dazu: Ohne sie enden alle Sitzungen.',
  ],
  [
    'Was hier nicht geht',
    'Dieser Server hat kein Sprachmodell, keine Texterkennung und keine Verbindung zu fremden Diensten. Solche Anfragen beantwortet er mit 501 und sagt, was fehlt.',
    'Weitere Speicherorte, Umzüge und eigene Sicherungen lehnt er ebenso ab.',
  ],
  [
    'Antworten lesen',
    'Jeder Fehler kommt als error mit code und message; die Nachricht ist für Menschen und deutsch.',
    'Adressen, die es noch nicht gibt, antworten mit dem Code no_route.',
    '$ curl http://localhost:8787/api/health',
  ],
]

/**
 * "$ npm start" loses its first two signs and becomes a code block with "npm start"; a line
 * without that start becomes a paragraph.
 */
const line = (text: string) =>
  text.startsWith('$ ')
    ? `<pre><code>${escapeHtml(text.slice(2))}</code></pre>`
    : `<p>${escapeHtml(text)}</p>`

export function handbook(): DevHandbook {
  // The first entry of a chapter is its title, the rest are its lines.
  const chapters = CHAPTERS.map(
    ([title, ...lines]) => `<h2>${escapeHtml(title)}</h2>${lines.map(line).join('')}`,
  )
  // The page is put together anew at each call, so builtAt is the time of the call. pages counts
  // chapters, 4 at present.
  return {
    html: pageHtml('Entwickler-Handbuch', `<h1>Handbuch dieses Servers</h1>${chapters.join('')}`),
    builtAt: new Date().toISOString(),
    pages: CHAPTERS.length,
  }
}
