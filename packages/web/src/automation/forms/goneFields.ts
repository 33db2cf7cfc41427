import { asRows, isRecord, type FormLevel, type FormValues } from '@vandrel/shared'
import { ApiError } from '@/api/errors'
import { base64UrlToBytes } from '@/platform/base64Url'
import { saveFile } from '@/platform/share'
import { offerTypedText } from '@/router/typedText'
import { useToast } from '@/stores/toasts'

/** What was entered in fields and columns that the firm has taken out of the form meanwhile. */
const valuesWithoutField = ({ fields }: FormLevel, values: FormValues): unknown[] =>
  Object.entries(values).flatMap(([name, value]) => {
    const field = fields.find(({ key }) => key === name)
    if (!field) return [value]
    if (field.type !== 'rows') return []
    return asRows(value).flatMap((row) => valuesWithoutField({ fields: field.columns ?? [] }, row))
  })

const partsOf = (value: unknown) => Object.values(isRecord(value) || Array.isArray(value) ? value : {})

/** As words to read or copy. Pictures have none. */
function textOf(value: unknown): string {
  if (typeof value === 'string') return value.startsWith('data:') ? '' : value.trim()
  if (typeof value === 'number') return String(value).replace('.', ',')
  return partsOf(value)
    .map(textOf)
    .filter(Boolean)
    .join(Array.isArray(value) ? '\n' : ' ')
}

/** A signature is a PNG. */
const photosIn = (value: unknown): string[] =>
  typeof value === 'string' && value.startsWith('data:image/jpeg')
    ? [value]
    : partsOf(value).flatMap(photosIn)

export const textsWithoutField = (schema: FormLevel, values: FormValues): string[] =>
  valuesWithoutField(schema, values).map(textOf).filter(Boolean)

/** The server would take the rest and leave it out, so it is refused before: its writer would hear that all has arrived. */
export function refuseGoneFields(schema: FormLevel, values: FormValues) {
  const isEntered = (value: unknown) => textOf(value) !== '' || photosIn(value).length > 0
  if (valuesWithoutField(schema, values).some(isEntered))
    throw new ApiError(
      422,
      'validation_error',
      'Das Formular wurde inzwischen geändert. Bitte prüfe es noch einmal.',
    )
}

const askedValues = ({ fields }: FormLevel, values: FormValues): FormValues =>
  Object.fromEntries(
    fields
      .filter(({ key }) => key in values)
      .map(({ key, type, columns = [] }) => [
        key,
        type === 'rows'
          ? asRows(values[key]).map((row) => askedValues({ fields: columns }, row))
          : values[key],
      ]),
  )

/** Taken for the form, it exists nowhere else. */
function offerPhoto(dataUrl: string) {
  const bytes = base64UrlToBytes(dataUrl.slice(dataUrl.indexOf(',') + 1))
  const file = new File([bytes], 'foto.jpg', { type: 'image/jpeg' })
  useToast().info('Nach diesem Foto fragt das Formular nicht mehr.', {
    duration: 0,
    isOnlyCopy: true,
    action: { label: 'Speichern', onClick: async () => (await saveFile(file)) !== 'cancelled' },
  })
}

/** What was entered, for the form as it is now: what stood in a field that the firm has taken out is offered. */
export function withoutGoneFields(schema: FormLevel, values: FormValues): FormValues {
  const texts = textsWithoutField(schema, values)
  if (texts.length > 0) offerTypedText('Das Formular wurde inzwischen geändert.', texts.join('\n'))
  valuesWithoutField(schema, values).flatMap(photosIn).forEach(offerPhoto)
  return askedValues(schema, values)
}
