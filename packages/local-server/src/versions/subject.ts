/*
 * Serves the version history of a document and the checkouts that reserve it for one editor. A new
 * file and a restored one both go through `replaceFile`, then through `askAnew`, and answer with
 * the refreshed list from `describeVersions`. `versionsOf` supplies the files for listing,
 * restoring and comparing; the code counts on it giving the oldest first and the current one last.
 * Checkouts live in their own table, and `lockOf` reports them beside the reasons that lie in the
 * document itself.
 */
import { readFileSync } from 'node:fs'
import type { DocumentVersionList, VersionComparison } from '@vandrel/shared/wire/documentRecord'
import type { Session } from '../core/session'
import type { Subject } from '../core/subject'
import { isAdminRole } from '../core/tenants'
import { changeDocument, findDocument, findValidDocument, type StoredDocument } from '../documents/documents'
import { Input, readInput } from '../http/input'
import { notFound, Refusal } from '../http/refusal'
import { replaceFile, versionsOf, type FileVersion } from '../uploads/replaceFile'
import { readUploadForm } from '../uploads/uploadForm'
import { askAnew } from './askAnew'
import { checkoutBlocker, checkoutOf, checkouts, refuseWhileCheckedOut } from './checkouts'
import { diffLines } from './diffLines'

/**
 * A checkout lasts eight hours unless it is ended sooner.
 */
const CHECKOUT_MS = 8 * 3_600_000
const NOTE = { label: 'Die Notiz', max: 300 }

/** The files that a document has had, and who is preparing the next. */
export default {
  routes(api, { files }) {
    api.get('/documents/:id/versions', (c) =>
      c.json(describeVersions(c.var.session, findDocument(c.var.session, c.req.param('id')))),
    )

    api.post('/documents/:id/versions', async (c) => {
      const { session } = c.var
      const { id } = findValidDocument(session, c.req.param('id'))
      const { fields, ...file } = await readUploadForm(c)
      const note = new Input(fields).optionalText('note', NOTE)
      const after = replaceFile(session, id, { ...file, pages: [], note }, [
        'document.version',
        'Neue Version',
      ])
      // Runs after `replaceFile`, so an upload that throws leaves the checkout standing.
      checkouts(session).remove(id)
      // Requests are renewed only once the new file is in place.
      askAnew(session, id)
      return c.json(describeVersions(session, after), 201)
    })

    api.post('/documents/:id/versions/:no/restore', (c) => {
      const { session } = c.var
      const document = findValidDocument(session, c.req.param('id'))
      const { id, versionNo, fileName, mime, pageOrigins } = findVersion(session, document, c.req.param('no'))
      // The current version carries the document's own id, the earlier ones have others.
      if (id === document.id) throw new Refusal(409, 'current', 'Diese Version ist schon die aktuelle.')
      const note = `Version ${versionNo} wiederhergestellt`
      const file = { bytes: readFileSync(files.original(id)), fileName, mime, pages: [], pageOrigins, note }
      // Restoring adds a version instead of going back: with two versions, restoring the first
      // makes a third with its bytes.
      const after = replaceFile(session, document.id, file, ['document.restored', note])
      askAnew(session, document.id)
      return c.json(describeVersions(session, after))
    })

    api.get('/documents/:id/versions/:no/compare', (c) => {
      const { session } = c.var
      const document = findDocument(session, c.req.param('id'))
      const earlier = findVersion(session, document, c.req.param('no'))
      // The last entry is the current version, so comparing the current one with itself is
      // possible and gives no differences if it has text.
      return c.json(compare(document, earlier, versionsOf(session, document).at(-1)!))
    })

    api.get('/documents/:id/checkout', (c) => {
      const { id } = findDocument(c.var.session, c.req.param('id'))
      return c.json({ checkout: checkoutOf(c.var.session, id) })
    })

    api.post('/documents/:id/checkout', async (c) => {
      const { session } = c.var
      const note = (await readInput(c)).optionalText('note', NOTE) ?? ''
      const { id } = findValidDocument(session, c.req.param('id'))
      // Stops only other people: the holder may check out again and gets a fresh eight hours. No
      // `await` stands between this check and `put`, so no other request in this process can slip
      // in between.
      refuseWhileCheckedOut(session, id)
      const expiresAt = new Date(Date.now() + CHECKOUT_MS).toISOString()
      checkouts(session).put({
        id,
        userId: session.account.id,
        userName: session.account.name,
        note,
        expiresAt,
      })
      return c.json({ checkout: checkoutOf(session, id) })
    })

    api.post('/documents/:id/checkin', (c) => {
      const { session } = c.var
      const { id } = findDocument(session, c.req.param('id'))
      // Admins skip the refusal, so a checkout that isn't theirs can reach the next lines only for
      // them.
      if (!isAdminRole(session.role)) refuseWhileCheckedOut(session, id)
      const held = checkoutOf(session, id)
      // Logged only when somebody else's checkout is lifted, not when people end their own or none
      // is held.
      if (held && !held.mine) {
        changeDocument(session, id, {}, ['document.unlocked', `Sperre von ${held.userName} aufgehoben`])
      }
      checkouts(session).remove(id)
      return c.json({ checkout: null })
    })
  },
} satisfies Subject

function describeVersions(session: Session, document: StoredDocument): DocumentVersionList {
  const versions = versionsOf(session, document)
  const items = versions.map(({ id, versionNo, fileName, sizeBytes, createdAt, createdBy, note }) => {
    return { versionNo, fileName, sizeBytes, createdAt, createdBy, note, current: id === document.id }
  })
  // `reverse` works in place, but on the array that `map` has just made, so `versions` keeps its
  // order. The list goes out newest first.
  return { current: versions.length, locked: lockOf(session, document), items: items.reverse() }
}

/**
 * Null means that this person may add a version. The holder of a checkout gets null too, as
 * `checkoutBlocker` ignores their own.
 */
function lockOf(session: Session, { id, trash, status }: StoredDocument) {
  if (trash) return 'Im Papierkorb gibt es keine neuen Versionen.'
  if (status === 'voided') return 'Ein ungültiges Dokument bekommt keine neuen Versionen.'
  return checkoutBlocker(session, id)
}

function findVersion(session: Session, document: StoredDocument, number: string) {
  // Compared as text, so "1" finds version 1, while "01" or "abc" ends in the 404.
  const version = versionsOf(session, document).find(({ versionNo }) => String(versionNo) === number)
  if (!version) throw notFound('Diese Version gibt es nicht.')
  return version
}

/**
 * Indentation and blank lines don't count as changes, and a text of nothing but white space gives
 * an empty list.
 */
const linesOf = ({ text }: FileVersion) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)

function compare({ status }: StoredDocument, earlier: FileVersion, current: FileVersion): VersionComparison {
  const numbers = { from: earlier.versionNo, to: current.versionNo }
  const notComparable = (reason: string) => ({
    ...numbers,
    reason,
    comparable: false,
    added: 0,
    removed: 0,
    lines: [],
  })
  // Must come before the check for empty texts, or a version still being read would be reported as
  // unreadable.
  if (status === 'processing')
    return notComparable('Ich lese die aktuelle Version noch. Versuch es gleich nochmal.')

  // If neither has text, the earlier one is named.
  const unread = [earlier, current].find((version) => linesOf(version).length === 0)
  if (unread) return notComparable(`In Version ${unread.versionNo} konnte ich keinen Text lesen.`)
  const lines = diffLines(linesOf(earlier), linesOf(current))
  if (!lines) return notComparable('Die Texte sind zu lang, um sie hier zu vergleichen.')

  // A changed line counts on both sides: 800 becoming 850 is one removed and one added.
  const count = (wanted: string) => lines.filter(({ op }) => op === wanted).length
  return { ...numbers, comparable: true, added: count('add'), removed: count('del'), lines }
}
