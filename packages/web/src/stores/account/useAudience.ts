import { computed } from 'vue'
import { useAuthStore } from '../auth'
import { useSpacesStore } from './spaces'

export type Audience = 'user' | 'admin' | 'developer'

/** Whom a notice speaks to: somebody who must ask an admin, an admin, or a person in their private space. */
export type NoticeKind = 'member' | 'admin' | 'personal'

export interface AudienceVisibility {
  /** The advanced settings begin opened. */
  open: boolean
  /** Technical status words and the line about the server show. */
  technical: boolean
  /** The full usage panel shows in place of the short one. */
  fullUsage: boolean
}

export const AUDIENCE_VISIBILITY: Readonly<Record<Audience, AudienceVisibility>> = {
  user: { open: false, technical: false, fullUsage: false },
  admin: { open: false, technical: false, fullUsage: true },
  developer: { open: true, technical: true, fullUsage: true },
}

const AI_NOTICES: Record<NoticeKind, string> = {
  member:
    'Die KI ist noch nicht freigeschaltet. Frag Deinen Admin. Ablage, Suche und E-Rechnungen funktionieren trotzdem.',
  admin:
    'Die KI ist für Eure Firma noch nicht freigeschaltet. Bitte Eure IT oder den Vandrel-Support darum – bis dahin laufen Ablage, Suche und E-Rechnungen mit festen Regeln.',
  personal:
    'Die KI kommt für Deinen privaten Bereich bald. Ablage, Suche und E-Rechnungen funktionieren schon.',
}

const MICROSOFT_NOTICES: Record<NoticeKind, string> = {
  member: 'Microsoft 365 ist noch nicht freigeschaltet. Frag Deinen Admin.',
  admin:
    'Microsoft 365 ist für Eure Firma noch nicht freigeschaltet. Bitte Eure IT oder den Vandrel-Support darum – danach verbindest Du Dich hier mit einem Code.',
  personal: 'Microsoft 365 kommt für Deinen privaten Bereich bald.',
}

export const aiNotice = (kind: NoticeKind) => AI_NOTICES[kind]
export const microsoftNotice = (kind: NoticeKind) => MICROSOFT_NOTICES[kind]

/** For developers only. */
export const SETUP_HINTS = {
  ai: 'Claude-Schlüssel in server/.env: ANTHROPIC_API_KEY oder HAIKU55_API_KEY, dazu AI_PROVIDER=anthropic – danach den Server neu starten. Der Entwicklungsstart des Servers nimmt Claude Haiku, sobald ein Schlüssel da ist – mit --ohne-ki läuft er ganz ohne KI.',
  microsoft:
    'MS_CLIENT_ID (optional MS_TENANT) in server/.env eintragen – Anleitung in .env.example – und den Server neu starten.',
} as const

/** How much of the technical side somebody is shown. The values change when the list of spaces arrives. */
export function useAudience() {
  const auth = useAuthStore()
  const spaces = useSpacesStore()
  if (auth.token) void spaces.load()

  const isDeveloper = computed(() => auth.isDeveloper)
  // Everybody owns their private space, which makes nobody an administrator.
  const isAdmin = computed(() => auth.isAdmin && (!spaces.inPersonal || isDeveloper.value))
  const audience = computed<Audience>(() => {
    if (isDeveloper.value) return 'developer'
    return isAdmin.value ? 'admin' : 'user'
  })
  const notice = computed<NoticeKind>(() => {
    if (spaces.inPersonal) return 'personal'
    return isAdmin.value ? 'admin' : 'member'
  })
  const visibility = computed(() => AUDIENCE_VISIBILITY[audience.value])

  return { audience, visibility, notice, isAdmin, isDeveloper }
}
