/*
 * Turns a contract into the texts and choices of its form, and the form back into the body that is
 * sent. Amounts stay text while they are edited and are read only on the way back. E-mail, area
 * and persons start empty even for a stored contract, as they aren't taken from it.
 */
import { compactIban } from '@vandrel/shared'
import type { RentalContract, RentalContractBody } from '@vandrel/shared/wire/rental'
import { typedEuros } from '@/platform/typedFigures'
import { numberText, parseEuroAmount, typedMeasure } from '../rentalValues'

/** The fields as they are typed. */
export const formOfContract = (contract?: RentalContract) => ({
  objekt: contract?.objekt ?? '',
  einheit: contract?.einheit ?? '',
  mieter: contract?.mieter ?? '',
  email: '',
  flaeche: '',
  personen: '',
  mieterIban: contract?.mieterIban ?? '',
  beginn: contract?.beginn ?? null,
  ende: contract?.ende ?? null,
  kaltmiete: numberText(contract?.kaltmiete ?? null),
  vorauszahlung: numberText(contract?.vorauszahlung ?? null),
  kaution: numberText(contract?.kaution ?? null),
  letzteErhoehung: contract?.letzteErhoehung ?? null,
  mietart: contract?.mietart ?? 'fest',
  kautionGetrennt: contract?.kautionGetrennt ?? false,
})

type ContractForm = ReturnType<typeof formOfContract>

/** Null while something is missing without which there is no contract. */
export function contractOfForm(form: ContractForm): RentalContractBody | null {
  // Trimmed before the check, so that a name made of blanks counts as missing.
  const [objekt, einheit, mieter] = [form.objekt.trim(), form.einheit.trim(), form.mieter.trim()]
  const kaltmiete = parseEuroAmount(form.kaltmiete)
  // The rent is compared with null, so that one read as 0 still makes a contract. The other
  // amounts don't hold it up: an advance payment without a figure becomes 0, a deposit stays null.
  if (!objekt || !einheit || !mieter || !form.beginn || kaltmiete === null) return null
  return {
    objekt,
    einheit,
    mieter,
    email: form.email.trim() || null,
    flaeche: typedMeasure(form.flaeche),
    personen: typedMeasure(form.personen),
    mieterIban: compactIban(form.mieterIban) || null,
    beginn: form.beginn,
    ende: form.ende || null,
    kaltmiete,
    vorauszahlung: typedEuros(form.vorauszahlung) ?? 0,
    kaution: typedEuros(form.kaution),
    kautionGetrennt: form.kautionGetrennt,
    mietart: form.mietart,
    letzteErhoehung: form.letzteErhoehung || null,
  }
}
