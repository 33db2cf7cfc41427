/*
 * Publishes forms to people without an account and takes in what they send. A published form has
 * an entry under its id and a token that leads back to firm and form; the admin routes switch both
 * on or off together. The guest routes turn a token into the form and an admin's session, the
 * host, through which the submission is taken and the branding read. A token alone opens nothing:
 * openForm also wants the publication entry, an active form and a usable schema.
 */
import { randomBytes } from 'node:crypto'
import type { FormField } from '@vandrel/shared'
import type { PublicFormInfo, PublicFormLink } from '@vandrel/shared/wire/forms'
import { stateOf } from '../absences/rules'
import { brandingOf } from '../branding/branding'
import { serverTable, type Server } from '../core/server'
import { everybody, firmOf, firmTable, sessionOf, together, wholeFirm, type Session } from '../core/session'
import { requireAdmin, type Api, type OpenApi } from '../core/subject'
import { isAdminRole, senderName } from '../core/tenants'
import { documents } from '../documents/documents'
import { readInput } from '../http/input'
import { notFound, Refusal } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { colleaguesOf } from '../people/colleagues'
import { assignedToday } from '../people/standIns'
import { forms, isUsableSchema, type StoredForm } from './forms'
import { takeSubmission } from './submit'

/** Under the form's id. A public form stands on the firm's website, so its token is no secret. */
const publicForms = firmTable<{ id: string; token: string; createdBy: string }>('publicForms', {
  visibleTo: everybody,
})

/** Leads from a token to its form, and for a link made for one client to the file of that client. */
const tokens = serverTable<{ id: string; tenantId: string; formId: string; caseId?: string }>('formTokens')

/**
 * 18 bytes make exactly 24 base64url characters, with no padding and nothing that a URL path would
 * have to escape.
 */
const newToken = () => randomBytes(18).toString('base64url')

/** Publishes a form for everybody; its link stays the same. */
export function publicLinkOf(session: Session, formId: string): string | null {
  setPublished(session, formId, true)
  return linkOf(session, formId).link
}

/** Publishes a form for one client: what comes over this link belongs to the client's case file. */
export function linkForCase(session: Session, formId: string, caseId: string): string {
  const token = newToken()
  together(session, () => {
    // openForm turns down a token whose form has no publication entry, so the form is published
    // along with the client's link. If it already is, its general link stays as it was.
    setPublished(session, formId, true)
    tokens(session.server).put({ id: token, tenantId: session.tenant.id, formId, caseId })
  })
  return `/f/${token}`
}

function linkOf(session: Session, formId: string): PublicFormLink {
  const published = publicForms(session).get(formId)
  return { link: published ? `/f/${published.token}` : null }
}

function setPublished(session: Session, formId: string, isPublic: boolean) {
  const published = publicForms(session).get(formId)
  // Publishing twice must not make a second token, or the link already handed out would change.
  if (!!published === isPublic) return
  together(session, () => {
    if (published) {
      // Links made for clients have tokens of their own, which stay in the table but open nothing
      // while the publication entry is gone.
      tokens(session.server).remove(published.token)
      publicForms(session).remove(formId)
    } else {
      const token = newToken()
      publicForms(session).put({ id: formId, token, createdBy: session.account.id })
      tokens(session.server).put({ id: token, tenantId: session.tenant.id, formId })
    }
  })
}

/** Strangers send no pictures from a camera. */
const withoutPhotos = (fields: readonly FormField[]): FormField[] =>
  fields
    .filter(({ type }) => type !== 'photo')
    .map((field) => (field.columns ? { ...field, columns: withoutPhotos(field.columns) } : field))

/** The form of a token as a stranger gets it. A link that has ended looks like one that never was. */
function openForm(server: Server, token = ''): { form: StoredForm; host: Session; caseId?: string } {
  const entry = tokens(server).get(token)
  const firm = entry && firmOf(server, entry.tenantId)
  const form = firm && forms(firm).get(entry.formId)
  const publisher = firm && publicForms(firm).get(entry.formId)?.createdBy
  // A missing token, firm or entry leaves publisher undefined, so this one check also guarantees
  // that entry and firm exist further down.
  if (!publisher || form?.status !== 'active' || !isUsableSchema(form.schema)) throw notFound()

  // The form outlasts whoever published it.
  const others = colleaguesOf(firm).map(({ account }) => account.id)
  // The publisher comes first and stays host while still an admin; otherwise the first colleague
  // with a session and an admin role steps in.
  const host = [publisher, ...others]
    .map((userId) => sessionOf(server, firm.tenant.id, userId))
    .find((session) => session && isAdminRole(session.role))
  if (!host) throw notFound()
  // The stored form keeps its photo fields. This reduced copy serves both the display and the
  // intake, so the two agree on what can be answered.
  const schema = { ...form.schema, fields: withoutPhotos(form.schema.fields) }
  return { form: { ...form, schema }, host, caseId: entry.caseId }
}

export function publishingRoutes(api: Api) {
  api.get('/forms/:id/public', requireAdmin, (c) => {
    const { id } = forms(c.var.session).require(c.req.param('id'))
    return c.json(linkOf(c.var.session, id))
  })

  api.post('/forms/:id/public', requireAdmin, async (c) => {
    const { id } = forms(c.var.session).require(c.req.param('id'))
    setPublished(c.var.session, id, (await readInput(c)).flag('enabled'))
    return c.json(linkOf(c.var.session, id))
  })
}

export function publicFormRoutes(api: OpenApi, server: Server) {
  api.get('/public/forms/:token', (c) => {
    const { form, host } = openForm(server, c.req.param('token'))
    const { title, description, fileTo } = form.schema
    return c.json({
      title,
      description,
      schema: { ...form.schema, approval: null, fileTo: { docType: fileTo.docType } },
      tenantName: senderName(host),
      state: stateOf(host),
    } satisfies PublicFormInfo)
  })

  api.post('/public/forms/:token/submissions', async (c) => {
    const { form, host, caseId } = openForm(server, c.req.param('token'))
    const input = await readInput(c)
    // Where the form itself has no such field, a value for it cannot be an answer, and the
    // submission is refused before it is taken. A form that does ask for a website accepts it
    // normally.
    const isTrap = !form.schema.fields.some(({ key }) => key === 'website')
    if (isTrap && input.part('data').values.website) {
      throw new Refusal(422, 'refused', 'Das Formular konnte so nicht angenommen werden.')
    }
    const { document, isRepeated } = await takeSubmission(
      { session: host, isGuest: true, caseId, state: stateOf(host) },
      form,
      input,
    )
    // A repeated sending gets the same 201, but no second notice.
    if (!isRepeated) {
      const { id: userId } = host.account
      const mayKnow = (standIn: Session) => !!documents(standIn).get(document.id)
      const { assigneeId } = assignedToday(wholeFirm(host), { assigneeId: userId, dueDate: null }, mayKnow)
      // The set leaves one notice when the host is also the assignee, and two when somebody stands
      // in.
      for (const told of new Set([userId, assigneeId!]))
        notify(host, told, {
          kind: 'document',
          title: 'Über ein Web-Formular angekommen',
          body: form.schema.title,
          href: `/dokument/${document.id}`,
        })
    }
    return c.json({ ok: true }, 201)
  })

  api.get('/public/branding/form/:token', (c) => {
    return c.json(brandingOf(openForm(server, c.req.param('token')).host))
  })
}
