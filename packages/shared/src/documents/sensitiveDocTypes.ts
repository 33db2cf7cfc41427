/** Documents about health and employment. They get no preview, and the device keeps none of their text. */
export const SENSITIVE_DOC_TYPES: readonly string[] = [
  'krankmeldung',
  'arbeitsunfaehigkeit',
  'arztbrief',
  'befund',
  'rezept',
  'heilmittelverordnung',
  'patientenakte',
  'lohnabrechnung',
  'gehaltsabrechnung',
  'arbeitsvertrag',
  'bewerbung',
  'zeugnis',
  'personalakte',
]

export const isSensitiveDocType = (type: string) => SENSITIVE_DOC_TYPES.includes(type)

export const isConfidential = ({ docType, dataClass }: { docType: string; dataClass?: string | null }) =>
  isSensitiveDocType(docType) || dataClass === 'health' || dataClass === 'personnel'
