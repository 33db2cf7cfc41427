/**
 * Holds ready-made questions for each kind of subject and looks them up by exact name, so
 * "document" and "documents" have lists of their own. A kind without an entry gets this general
 * pair.
 */
const GENERAL = ['Was braucht mich heute?', 'Was ist diese Woche fällig?']

/**
 * `kind` may be any string. A map answers undefined for a word like "constructor", where a plain
 * object would give an inherited member and bypass the fallback. The lookup hands out the stored
 * arrays themselves, so changing one would change it for every later caller; the readonly return
 * type guards against that.
 */
const BY_KIND = new Map(
  Object.entries({
    document: [
      'Fass es mir kurz zusammen.',
      'Was muss ich hier tun?',
      'Ist das schon bezahlt?',
      'Was gehört dazu?',
    ],
    documents: ['Fass diese Dokumente zusammen.', 'Wie viel ist das zusammen?', 'Was ist davon noch offen?'],
    folder: ['Was ist hier noch offen?', 'Wie viel ist das zusammen?', 'Was ist neu seit letzter Woche?'],
    case: ['Wie steht das Projekt?', 'Was ist noch offen?', 'Welche Fristen kommen?'],
    form: ['Hilf mir beim Ausfüllen.', 'Wer muss das freigeben?'],
    workflow: ['Erklär mir diesen Ablauf.', 'Wann greift er?'],
    today: ['Was braucht mich heute?', 'Was hast Du seit gestern erledigt?', 'Was ist diese Woche fällig?'],
    projects: [
      'Welche Projekte haben offene Fristen?',
      'Wo warten noch Rechnungen?',
      'Wie viel ist pro Projekt abgerechnet?',
    ],
    forms: [
      'Welches Formular brauche ich für Urlaub?',
      'Bau mir ein Formular für Mängelanzeigen.',
      'Was wurde diese Woche eingereicht?',
    ],
    workflows: [
      'Wenn eine Rechnung über 5.000 € kommt, soll der Chef freigeben.',
      'Welche Abläufe sind gerade aktiv?',
    ],
    capture: ['Wie fotografiere ich mehrere Seiten?', 'Was ist zuletzt angekommen?'],
    search: ['Welche Rechnungen sind noch offen?', 'Zeig mir die Verträge mit Kündigungsfrist.'],
  }),
)

/** The questions that an ask button offers for this kind of subject. */
export const askSuggestions = (kind: string): readonly string[] => BY_KIND.get(kind) ?? GENERAL
