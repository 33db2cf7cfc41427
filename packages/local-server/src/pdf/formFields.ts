/*
 * Reads the fillable fields of a PDF form and writes values into them, by field name. readForm
 * describes each field through contentOf and labelOf; fillForm hands each value to enter, which
 * checks it against the kind of field, then redraws the fields and may flatten them. A refused
 * value throws before any bytes are made, so no half-filled file comes back.
 */
import {
  PDFBool,
  PDFCheckBox,
  PDFDropdown,
  PDFHexString,
  PDFName,
  PDFOptionList,
  PDFRadioGroup,
  PDFString,
  PDFTextField,
  StandardFonts,
  type PDFField,
} from '@cantoo/pdf-lib'
import type { PdfFormField, PdfFormValues } from '@vandrel/shared/wire/documentTools'
import { invalid } from '../http/refusal'
import { bytesOf, isPrintable, withPdf } from './withPdf'

type ChoiceField = PDFDropdown | PDFOptionList

const isChoice = (field: PDFField) => field instanceof PDFDropdown || field instanceof PDFOptionList

/** What a list shows and what it stores for it may differ. */
const choicesOf = ({ acroField }: ChoiceField) =>
  acroField
    .getOptions()
    .map(({ value, display }) => ({ stored: value, shown: (display ?? value).decodeText() }))

/** The field's tooltip, else the last part of its name: "form[0].Name[0]" is "Name". */
function labelOf(field: PDFField) {
  const tooltip = field.acroField.dict
    .lookupMaybe(PDFName.of('TU'), PDFString, PDFHexString)
    ?.decodeText()
    .trim()
  // An empty tooltip falls through to the name as well.
  return tooltip || (field.acroField.getPartialName() ?? field.getName()).replace(/\[\d+\]$/, '')
}

/** Null for buttons and signature fields, which hold nothing to enter. */
function contentOf(field: PDFField): Pick<PdfFormField, 'type' | 'value' | 'multiline' | 'options'> | null {
  if (field instanceof PDFCheckBox) return { type: 'checkbox', value: field.isChecked() }
  if (field instanceof PDFRadioGroup) {
    return { type: 'radio', value: field.getSelected() ?? null, options: [...new Set(field.getOptions())] }
  }
  if (field instanceof PDFTextField) {
    return {
      type: 'text',
      value: field.acroField.getValue()?.decodeText() ?? null,
      multiline: field.isMultiline(),
    }
  }
  if (!isChoice(field)) return null
  const choices = choicesOf(field)
  // Of several selected entries only the first is given.
  const [selected = null] = field.getSelected()
  // The selection comes as the stored value, but people know the shown one: with "DE" stored for
  // "Deutschland", this gives "Deutschland". A value that matches no choice is given as it is.
  const value = choices.find(({ stored }) => stored.decodeText() === selected)?.shown ?? selected
  return { type: 'select', value, options: [...new Set(choices.map(({ shown }) => shown))] }
}

export const readForm = (bytes: Uint8Array) =>
  withPdf(bytes, (pdf) => {
    // Noted before getForm, since pdf-lib drops the XFA entry there itself. The deletion tells
    // whether there was one.
    const hasXfa = pdf.catalog.getAcroForm()?.dict.delete(PDFName.of('XFA')) ?? false
    const fields = pdf
      .getForm()
      .getFields()
      .flatMap((field): PdfFormField[] => {
        const content = contentOf(field)
        return content
          ? [{ name: field.getName(), label: labelOf(field), readOnly: field.isReadOnly(), ...content }]
          : []
      })
    // A form that has ordinary fields beside its XFA copy can be filled through them, so it isn't
    // reported as XFA.
    return { fields, xfa: hasXfa && fields.length === 0 }
  })

export const fillForm = (bytes: Uint8Array, values: PdfFormValues, flatten: boolean) =>
  withPdf(bytes, (pdf) => {
    // A reader that knows XFA would go on showing that copy of the form, without the new values.
    pdf.catalog.getAcroForm()?.dict.delete(PDFName.of('XFA'))
    const form = pdf.getForm()
    const font = pdf.embedStandardFont(StandardFonts.Helvetica)

    for (const [name, value] of Object.entries(values)) {
      const field = form.getFieldMaybe(name)
      if (!field || field.isReadOnly())
        throw invalid('values', `Das Feld „${name}“ lässt sich nicht ausfüllen.`)
      enter(field, value)
      if (typeof value === 'boolean' || isPrintable(font, value)) continue
      // Flattening turns fields into fixed page content, so no reader could draw the missing signs
      // later.
      if (flatten)
        throw invalid('values', `In „${labelOf(field)}“ stehen Zeichen, die ich nicht einbrennen kann.`)
      form.acroForm.dict.set(PDFName.of('NeedAppearances'), PDFBool.True) // the reader draws them with its own fonts
    }
    form.updateFieldAppearances(font)
    // The appearances were drawn just above, so flattening needn't draw them again.
    if (flatten) form.flatten({ updateFieldAppearances: false })
    return bytesOf(pdf)
  })

function enter(field: PDFField, value: string | boolean) {
  const unfit = (why = 'Dieser Wert passt nicht') =>
    invalid('values', `${why} für das Feld „${labelOf(field)}“.`)
  if (field instanceof PDFCheckBox && typeof value === 'boolean')
    return value ? field.check() : field.uncheck()
  // Ends the case of a boolean for anything but a checkbox. Text for a checkbox gets past here and
  // is refused below.
  if (typeof value !== 'string') throw unfit()

  if (field instanceof PDFTextField) {
    // Without a limit of its own a field takes any length. With a limit of 5, "Berlin" is refused
    // for its 6 characters.
    const most = field.getMaxLength() ?? Infinity
    if (value.length > most) throw unfit(`Höchstens ${most} Zeichen sind erlaubt`)
    return field.setText(value)
  }
  if (!(field instanceof PDFRadioGroup || isChoice(field))) throw unfit()
  // Comes before the check of the options, as an empty value means no choice and needn't be among
  // them.
  if (value === '') return field.clear()
  // Checked here because a pdf-lib dropdown would accept an unknown value by becoming editable.
  if (!field.getOptions().includes(value)) throw unfit()
  field.select(value)
}
