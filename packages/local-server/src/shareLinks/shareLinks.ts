import { isConfidential } from '@vandrel/shared'
import type {
  ShareLink,
  ShareLinkCheck,
  ShareLinkMode,
  ShareLinkState,
  ShareResourceType,
} from '@vandrel/shared/wire/shareLinks'
import { linkTokens } from '../core/linkTokens'
import type { Server } from '../core/server'
import { firmTable, sessionIn, together, type Firm, type Session } from '../core/session'
import { documents } from '../documents/documents'
import { folders } from '../folders/folders'
import { notFound } from '../http/refusal'
import { previewType } from './linkFile'

/** After so many wrong passwords in a row a link is locked for good. */
export const MOST_WRONG_PASSWORDS = 12

export interface Resource {
  resourceType: ShareResourceType
  resourceId: string
}

export interface StoredLink extends Resource {
  id: string
  mode: ShareLinkMode
  recipientLabel: string
  expiresAt: string
  passwordHash: string | null
  watermark: boolean
  /** The link opens no more than this person may see today. */
  createdBy: string
  isRevoked: boolean
  wrongPasswords: number
  uses: number
  lastUsedAt: string | null
}

const resourceOf = (session: Session, { resourceType, resourceId }: Resource) =>
  (resourceType === 'document' ? documents(session) : folders(session)).get(resourceId)

export const shareLinks = firmTable<StoredLink>('shareLinks', {
  missing: 'Diesen Link gibt es nicht.',
  visibleTo: (session) => (link) => session.role !== 'guest' && resourceOf(session, link) !== undefined,
})

const tokens = linkTokens('shareTokens')

const refused = (reason: string): ShareLinkCheck => ({ allowed: false, reason, modes: [] })
const allowed = (...modes: ShareLinkMode[]): ShareLinkCheck => ({ allowed: true, reason: null, modes })

/** What a link of this person to the resource may do; 404 for one that they don't see. */
export function checkResource(session: Session, { resourceType, resourceId }: Resource): ShareLinkCheck {
  const check = (resourceType === 'document' ? checkDocument : checkFolder)(session, resourceId)
  return session.role === 'guest' ? refused('Als Gast kannst Du nichts nach außen teilen.') : check
}

function checkDocument(session: Session, id: string) {
  const document = documents(session).require(id)
  if (document.trash) return refused('Dieses Dokument liegt im Papierkorb.')
  if (document.status === 'voided') return refused('Dieses Dokument ist als ungültig markiert.')
  if (isConfidential(document))
    return refused('Personal- und Gesundheitsdaten gehen nicht per Link nach außen.')
  return previewType(document.mime) ? allowed('view', 'view_download') : allowed('view_download')
}

function checkFolder(session: Session, id: string) {
  const isSmart = folders(session).require(id).kind === 'smart'
  return isSmart ? refused('In einen smarten Ordner kann man nichts hochladen.') : allowed('upload')
}

type Terms = Resource & Pick<StoredLink, 'mode' | 'recipientLabel' | 'passwordHash' | 'watermark'>

/** The screens name only the day: the link works until it is over. */
const endOfDayIn = (days: number) => new Date(new Date().setHours(24 * (days + 1), 0, 0, -1)).toISOString()

/** The token is told here and never again. */
export function addLink(session: Session, terms: Terms, days: number) {
  return together(session, () => {
    const link = shareLinks(session).add({
      ...terms,
      expiresAt: endOfDayIn(days),
      createdBy: session.account.id,
      isRevoked: false,
      wrongPasswords: 0,
      uses: 0,
      lastUsedAt: null,
    })
    return { link, token: tokens.issue(session, link.id) }
  })
}

/** The person who made the link, as long as they may see it. */
function makerOf(firm: Firm, { id, createdBy }: StoredLink): Session | null {
  const maker = sessionIn(firm, createdBy)
  return maker && shareLinks(maker).get(id) ? maker : null
}

function stateOf(firm: Firm, link: StoredLink): ShareLinkState {
  if (link.isRevoked) return 'revoked'
  if (link.wrongPasswords >= MOST_WRONG_PASSWORDS) return 'locked'
  return Date.parse(link.expiresAt) <= Date.now() || !makerOf(firm, link) ? 'expired' : 'active'
}

export function describeLink(firm: Firm, link: StoredLink): ShareLink {
  const { id, recipientLabel, mode, expiresAt, passwordHash, uses } = link
  return {
    id,
    recipientLabel,
    mode,
    expiresAt,
    uses,
    state: stateOf(firm, link),
    hasPassword: passwordHash !== null,
  }
}

/** The working link of a token. One that has ended looks like one that never was. */
export function openLink(server: Server, token: string): { link: StoredLink; maker: Session } {
  const entry = tokens.find(server, token)
  const link = entry && shareLinks(entry.firm).get(entry.linkId)
  const maker = link && stateOf(entry.firm, link) === 'active' && makerOf(entry.firm, link)
  if (!maker || !checkResource(maker, link).modes.includes(link.mode))
    throw notFound('Dieser Link ist nicht (mehr) gültig.')
  return { link, maker }
}
