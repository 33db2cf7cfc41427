/*
 * Holds the operator details as one ordered table of keys and German labels, from which a blank or
 * prefilled form is built. On the way back, values that are blank after trimming are left out.
 * Backup sizes are written here too, in decimal megabytes.
 */
import type { OperatorDetails } from '@vandrel/shared/wire/operator'

export const OPERATOR_FIELDS: readonly { key: keyof OperatorDetails; label: string }[] = [
  { key: 'company', label: 'Firmenname' },
  { key: 'legalForm', label: 'Rechtsform' },
  { key: 'street', label: 'Straße und Nr.' },
  { key: 'zip', label: 'PLZ' },
  { key: 'city', label: 'Ort' },
  { key: 'representative', label: 'Vertreten durch' },
  { key: 'email', label: 'E-Mail' },
  { key: 'phone', label: 'Telefon' },
  { key: 'register', label: 'Registereintrag' },
  { key: 'vatId', label: 'USt-IdNr.' },
  { key: 'dpo', label: 'Datenschutzbeauftragte Person' },
  { key: 'hosting', label: 'Hosting (Anbieter, Standort)' },
  { key: 'mailProvider', label: 'Mail-Anbieter' },
  { key: 'court', label: 'Gerichtsstand' },
]

/**
 * Gives each listed key a value, with '' for a detail that is null or missing, so that
 * filledDetails can call trim on it.
 */
export const operatorForm = (details: Partial<OperatorDetails> = {}) =>
  Object.fromEntries(
    OPERATOR_FIELDS.map(({ key }) => [key, details[key] ?? '']),
  ) as unknown as OperatorDetails

/** What is left out, the server forgets. */
export const filledDetails = (details: OperatorDetails): Partial<OperatorDetails> =>
  Object.fromEntries(Object.entries(details).filter(([, value]) => value.trim()))

/** "1,3 MB": backups are counted in millions of bytes. */
export const backupSize = (bytes: number) =>
  `${(bytes / 1_000_000).toLocaleString('de-DE', { maximumFractionDigits: 1 })} MB`
