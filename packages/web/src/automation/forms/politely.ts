const REQUESTS = /(?<=^|\s)(prüfe|versuche|warte|lade|wähle|bestätige|unterschreibe|füge)(?=\s)/gi

/** One of the app's own sentences as it is said to people without an account. */
export const politely = (text: string) =>
  text
    .replace(REQUESTS, '$1n Sie')
    .replace(/\bgib\b/g, 'geben Sie')
    .replace(/\bNimm\b/g, 'Nehmen Sie')
    .replace(/\bDein\b/g, 'Ihr')
