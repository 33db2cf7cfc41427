/**
 * Describes the steps of a tour, holds the built-in product tour, and fills in what looser step
 * lists leave out. A tour runs through its steps in array order, and each step can name the screen
 * it needs. `titleTourSteps` turns partial steps into complete ones that `startTour` accepts.
 */
export interface TourStep {
  title: string
  /** The guide spot that the step points at. */
  anchor: string
  /**
   * Without one, the step shows on whatever screen the user is on.
   */
  route?: string
  text: string
  /** A question to try. */
  prompt?: string
}

export const PRODUCT_TOUR_ID = 'rundgang'

/**
 * The first four steps share `/`, so a user in a conversation stays there until the fifth leads to
 * `/heute`. Moving or adding steps shifts the indexes that `tourGoTo` takes, and the guide's tests
 * expect "Kalender" to be last.
 */
export const PRODUCT_TOUR_STEPS: readonly TourStep[] = [
  {
    title: 'Neuen Pendro anfangen',
    anchor: 'nav-new-chat',
    route: '/',
    text: 'Hier fängst Du einen neuen Pendro an. Dein Pendro ist die App – sag ihm einfach, was zu tun ist.',
    prompt: 'Was braucht mich heute?',
  },
  {
    title: 'Datei ablegen',
    anchor: 'composer-plus',
    route: '/',
    text: 'Zieh eine Datei hierher oder tipp auf „+“ für Kamera und Dateien. Ich lese sie, fülle die Felder und lege sie ab.',
    prompt: 'Leg das zu Halle 3',
  },
  {
    title: 'Aktionen und Durchsuchen',
    anchor: 'actions-browse',
    route: '/',
    text: 'Über der Eingabe stehen Aktionen für Dich – ein Tipp, und ich lege los. „Durchsuchen“ zeigt alle.',
  },
  {
    title: 'Arbeitsfläche',
    anchor: 'chat-verlauf',
    route: '/',
    text: 'Antworten kommen als Karten. Tipp eine an, und sie öffnet sich groß auf der Arbeitsfläche – Beleg, Entwurf, Formular.',
  },
  {
    title: 'Bestätigung',
    anchor: 'heute-wartet',
    route: '/heute',
    text: 'Nichts passiert ohne Dein OK. Meine Vorschläge warten unter „Wartet auf Dich“ auf Dein Ja oder Nein.',
  },
  {
    title: 'Ansichten',
    anchor: 'views',
    route: '/heute',
    text: 'Alles gibt es auch als Ansicht zum Stöbern: Heute, Ablage, Projekte, Kalender und mehr.',
  },
  {
    title: 'Kalender',
    anchor: 'calendar-new',
    route: '/kalender',
    text: 'Termine und Fristen auf einen Blick. Mit „+“ legst Du einen Termin an – oder sag es Deinem Pendro.',
    prompt: 'Trag mir Freitag 10 Uhr Baubesprechung ein',
  },
]

/** The id of a tour that a guide card starts. */
export const helpTourId = (guideTitle = '') => `hilfe:${guideTitle}`

/** Gives every step without a title its number as one. */
export function titleTourSteps(
  steps: readonly (Partial<TourStep> & Pick<TourStep, 'text'>)[],
  guideTitle?: string,
): TourStep[] {
  const numbered = (number: number) =>
    guideTitle ? `${guideTitle} · ${number}/${steps.length}` : `Schritt ${number}`
  // The order matters: `anchor` comes before the spread so that a step's own anchor wins, `title`
  // after it so that an empty title is replaced, too. Numbers count all steps, so an untitled
  // second of two becomes "Scannen · 2/2" even when the first has its own title.
  return steps.map((step, index) => ({ anchor: '', ...step, title: step.title || numbered(index + 1) }))
}
