/** Where this device keeps the zoom, and whether the outline is open. */
export const VIEW_PREFS_KEY = 'zandro.editor.view'

/** An A4 page at 96 pixels per inch. */
export const PAPER_WIDTH_PX = 794

/** Tells the salutation from the address lines in a row of a serial letter. */
export const SALUTATION_PATTERN = /^(liebe[rs]?|sehr geehrte[rs]?|hallo|guten tag|moin)\b/i

/** When the company data can't be read, which decide about the tax of a new invoice. */
export const TAX_UNKNOWN =
  'Ob Ihr ohne Umsatzsteuer abrechnet, konnte ich gerade nicht nachsehen. Bitte prüf es unter „Details“.'

/** A letter is called so until it gets a title. */
export const NEW_LETTER = 'Neuer Brief'

export const FORMER_STAYS = 'Unterschrift, Anlagen und Freigabe der früheren Fassung gehen nicht mit.'

/** Stands in a new letter, to be written over. */
export const YOUR_TEXT = 'hier beginnt Dein Text.'

/** Stands in a new invoice, and is wrong in a credit note. */
export const WE_BILL = 'Wir berechnen Ihnen folgende Leistungen'
