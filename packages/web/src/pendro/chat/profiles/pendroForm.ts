/*
 * Carries a profile through the editor: profileToForm or emptyProfileForm gives the start value,
 * validateProfileForm returns messages by field, and profileFormPayload trims the texts for the
 * request. The list of tools is copied on the way in and on the way out, so a change to the form's
 * list leaves the profile's own list as it is. The remaining helpers shorten instructions and
 * group tools by risk for display.
 */
import type { PendroConfig, PendroTool } from '@vandrel/shared/wire/pendros'
import type { PendroBody } from '@/api/tables/pendrosApi'
import { BRAND_YELLOW, FACES, isHexColor } from '@/design/pendro/face'

export type ProfileForm = PendroBody
export type ProfileErrors = Partial<Record<keyof ProfileForm, string>>
type ToolRisk = PendroTool['risk']

export const PROFILE_LIMITS = { name: 60, greeting: 300, instructions: 4000 } as const

/** From the harmless to the final. */
export const TOOL_RISK_LABELS: Readonly<Record<ToolRisk, string>> = {
  read: 'Lesen und suchen',
  write: 'Anlegen und ändern (immer mit Deiner Bestätigung)',
  outbound: 'Versenden (immer mit Deiner Bestätigung)',
  irreversible: 'Endgültige Schritte (immer mit Deiner Bestätigung)',
}

export const emptyProfileForm = (): ProfileForm => ({
  name: '',
  face: FACES[0],
  color: BRAND_YELLOW,
  greeting: '',
  instructions: '',
  tools: [],
  isDefault: false,
})

export function profileToForm(profile: PendroConfig): ProfileForm {
  const { name, face, color, greeting, instructions, tools, isDefault } = profile
  // The editor has no field for the colour: a malformed one would make the profile impossible to save.
  const usableColor = isHexColor(color) ? color.toUpperCase() : BRAND_YELLOW
  return { name, face, color: usableColor, greeting, instructions, tools: [...tools], isDefault }
}

export function validateProfileForm(form: ProfileForm): ProfileErrors {
  const errors: ProfileErrors = {}
  // The name is measured as it will be saved: 60 letters with a space behind them pass.
  const texts = { ...form, name: form.name.trim() }
  for (const field of ['name', 'greeting', 'instructions'] as const) {
    const max = PROFILE_LIMITS[field]
    if (texts[field].length > max) errors[field] = `Höchstens ${max} Zeichen.`
  }
  // A name of spaces is empty after the trim. It can't be too long as well, so no message is
  // overwritten here.
  if (!texts.name) errors.name = 'Bitte gib dem Fachwissen einen Namen.'
  if (!isHexColor(form.color)) errors.color = 'Farbe als #RRGGBB.'
  return errors
}

export const profileFormPayload = (form: ProfileForm): PendroBody => ({
  ...form,
  name: form.name.trim(),
  greeting: form.greeting.trim(),
  instructions: form.instructions.trim(),
  tools: [...form.tools],
})

/** The first sentence or line. */
export function instructionsSummary(text: string, max = 110): string {
  // The lookbehind leaves the mark with its sentence: "Prüfe Belege. Frag nach." gives "Prüfe
  // Belege.". Empty text still splits into one empty string.
  const first = text
    .trim()
    .split(/(?<=[.!?])\s|[\r\n]/, 1)[0]!
    .trim()
  // The ellipsis counts towards `max`: with 110, a sentence of 111 characters keeps at most 109 of
  // them.
  return first.length > max ? `${first.slice(0, max - 1).trimEnd()}…` : first
}

/**
 * Groups follow the key order of TOOL_RISK_LABELS, and a risk without tools gets no group.
 */
export const toolRiskGroups = (tools: readonly PendroTool[]) =>
  Object.entries(TOOL_RISK_LABELS)
    .map(([risk, label]) => ({ risk, label, tools: tools.filter((tool) => tool.risk === risk) }))
    .filter((group) => group.tools.length > 0)
