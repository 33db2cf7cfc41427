/*
 * Keeps the letterheads of the demo's firms and the address blocks of its customers as plain data.
 * `head` turns the compact strings of each `FIRMS` entry into the `Letterhead` that `printLetter`
 * works with, and `addressOf` turns such a letterhead back into address lines. Those lines have
 * the same form as the entries in `CUSTOMERS`, so a firm and a customer can both stand as a
 * recipient.
 */
import type { Letterhead } from './printLetter'

/**
 * A slash in `logo` separates its parts: `Tischlerei/Kessler` becomes two, while `Lackwerk Süd`
 * has no slash and stays one. Without a `look` the field is left undefined.
 */
function head(
  name: string,
  logo: string,
  address: string,
  color: string,
  look?: Letterhead['look'],
): Letterhead {
  // The address must hold street and city with exactly one comma and space between them.
  // `Gerbergasse 7, 74348 Lauffen am Neckar` gives both; a third part would be dropped, and a
  // missing one becomes an empty string.
  const [street = '', city = ''] = address.split(', ')
  return { name, logo: logo.split('/'), street, city, color, look }
}

/** The demo firms and everyone who writes to them; all are made up. */
export const FIRMS = {
  kessler: head(
    'Tischlerei Kessler',
    'Tischlerei/Kessler',
    'Gerbergasse 7, 74348 Lauffen am Neckar',
    '#8a5a1f',
    'stripe',
  ),
  sommer: head('Malerbetrieb Sommer', 'Maler/Sommer', 'Kelterweg 3, 74336 Brackenheim', '#c2571a', 'stripe'),
  brandner: head(
    'Brandner Holzhandel GmbH',
    'Brandner/Holzhandel',
    'Sägewerkstraße 14, 74072 Heilbronn',
    '#1f5a3d',
  ),
  vogt: head(
    'Beschlagzentrum Vogt GmbH',
    'Vogt/Beschläge',
    'Messingstraße 3, 71638 Ludwigsburg',
    '#1d4e89',
    'band',
  ),
  lackwerk: head('Lackwerk Süd GmbH', 'Lackwerk Süd', 'Farbenweg 8, 70327 Stuttgart', '#b0306a', 'stripe'),
  lang: head('Sägen-Lang e. K.', 'Sägen-Lang', 'Schleifergasse 5, 74613 Öhringen', '#b3261e'),
  pharma: head(
    'Pharmahandel Neckar GmbH',
    'Pharmahandel/Neckar',
    'Apothekerweg 2, 74072 Heilbronn',
    '#00696b',
  ),
  stadtwerke: head(
    'Stadtwerke Nord GmbH',
    'Stadtwerke/Nord',
    'Am Kraftwerk 1, 74072 Heilbronn',
    '#d9730d',
    'band',
  ),
  autohaus: head(
    'Autohaus Remstal GmbH',
    'Autohaus/Remstal',
    'Talaue 40, 71332 Waiblingen',
    '#2b2f36',
    'band',
  ),
  glas: head('Glas Mayr GmbH', 'Glas Mayr', 'Kristallweg 2, 74321 Bietigheim', '#0f8b8d'),
  funk: head('Neckarfunk GmbH', 'Neckarfunk', 'Antennenplatz 1, 70173 Stuttgart', '#6a3fb5', 'band'),
  geruest: head('Gerüstbau Enz GmbH', 'Gerüstbau/Enz', 'Enzstraße 31, 71665 Vaihingen', '#155e75', 'band'),
  huber: head('Werkzeug Huber KG', 'Werkzeug/Huber', 'Schmiedgasse 11, 74076 Heilbronn', '#c2410c', 'stripe'),
  entsorgung: head(
    'Entsorgung Neckartal GmbH',
    'Entsorgung/Neckartal',
    'Im Hafen 6, 74076 Heilbronn',
    '#4d7c0f',
  ),
  haller: head(
    'Lufttechnik Haller GmbH',
    'Lufttechnik/Haller',
    'Industriestraße 22, 74321 Bietigheim',
    '#0369a1',
    'stripe',
  ),
  versicherung: head(
    'Zabertal Versicherung AG',
    'Zabertal/Versicherung',
    'Schutzweg 9, 70178 Stuttgart',
    '#1e3a8a',
  ),
  verwaltung: head(
    'Hausverwaltung Gerbergasse',
    'Hausverwaltung/Gerbergasse',
    'Gerbergasse 9, 74348 Lauffen am Neckar',
    '#57534e',
  ),
  finanzamt: head('Finanzamt Heilbronn', 'Finanzamt/Heilbronn', 'Amtsplatz 1, 74076 Heilbronn', '#1c1c1e'),
  innung: head(
    'Schreinerinnung Unterland',
    'Schreinerinnung/Unterland',
    'Zunftstraße 4, 74072 Heilbronn',
    '#92400e',
  ),
  bank: head('Neckarbank eG', 'Neckarbank', 'Marktplatz 3, 74348 Lauffen am Neckar', '#075985', 'band'),
  tankhof: head(
    'Tankhof Zaberbrücke',
    'Tankhof',
    'Uferstraße 50, 74348 Lauffen am Neckar',
    '#a16207',
    'band',
  ),
  ott: head(
    'Steuerbüro Ott',
    'Steuerbüro Ott',
    'Kirchgasse 12, 74348 Lauffen am Neckar',
    '#334155',
    'stripe',
  ),
}

/**
 * Name, street and city, in that order; logo, colour and look are left out.
 */
export const addressOf = ({ name, street, city }: Letterhead) => [name, street, city]

/**
 * Each entry keeps the order of `addressOf`: name, street, then postcode and city. Customers have
 * no letterhead here, so they cannot be used where a `Letterhead` is expected.
 */
export const CUSTOMERS = {
  hofer: ['Anna Hofer', 'Rebenweg 18', '74348 Lauffen am Neckar'],
  lindner: ['Praxis Dr. Lindner', 'Bahnhofstraße 5', '74336 Brackenheim'],
  aydin: ['Familie Aydin', 'Am Weinberg 27', '74388 Talheim'],
  krone: ['Gasthaus Krone', 'Hauptstraße 2', '74382 Neckarwestheim'],
}
