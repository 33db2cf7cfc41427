import { isValidVatId } from '@vandrel/shared'
import type { PeppolCheck } from '@vandrel/shared/wire/connectors'

/** The identifier schemes that a German firm meets. */
const SCHEMES: Record<string, string> = {
  '0060': 'D-U-N-S-Nummer',
  '0088': 'GLN',
  '0204': 'Leitweg-ID',
  '9930': 'USt-IdNr. (Deutschland)',
  '9914': 'USt-IdNr. (Österreich)',
}

/** Checks how an id is written. Who is behind it, only the network's directory knows. */
export function checkParticipant(id: string): PeppolCheck {
  const [, scheme = '', value = ''] = /^(\d{4}):([\w.~-]{1,135})$/.exec(id.trim()) ?? []
  const schemeLabel = SCHEMES[scheme]
  const errors = !value
    ? ['Eine Peppol-ID hat vier Ziffern, einen Doppelpunkt und die Nummer, z. B. 9930:DE123456789.']
    : scheme === '9930' && !isValidVatId(value)
      ? ['Das ist keine gültige deutsche USt-IdNr.']
      : []
  const warnings = value && !schemeLabel ? [`Die Kennung ${scheme} kenne ich nicht.`] : []
  return {
    ok: errors.length === 0,
    ...(schemeLabel && { schemeLabel }),
    errors,
    warnings: [...warnings, 'Im Peppol-Verzeichnis konnte ich von hier aus nicht nachsehen.'],
  }
}
