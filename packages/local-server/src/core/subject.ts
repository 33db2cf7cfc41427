import { existsSync, readdirSync } from 'node:fs'
import type { Context, Hono, MiddlewareHandler } from 'hono'
import type { WebSocket } from 'ws'
import type { UserRole } from '@vandrel/shared/wire/session'
import { forbidden } from '../http/refusal'
import type { Server } from './server'
import type { Firm, Session } from './session'
import { isAdminRole } from './tenants'

export interface SignedIn {
  Variables: { session: Session }
}

/** Routes below `/api` that find the caller in `c.var.session`. */
export type Api = Hono<SignedIn>
export type Call = Context<SignedIn>

/** Routes below `/api` that answer without a token. */
export type OpenApi = Hono

/** The demo workshop, as one person of each role sees it. */
export type Demo = Record<UserRole, Session>

/** The smaller demo firms, as their people see them. Their trades' packs are applied. */
export interface OtherDemos {
  lawOffice: Pick<Demo, 'owner' | 'admin' | 'member'>
  foundation: Pick<Demo, 'owner' | 'member' | 'guest'>
}

/**
 * What a folder's `subject.ts` exports by default. Nothing else needs to know of the folder. Paths without
 * parameters are tried before those with, so `/documents/trash` and `/documents/:id` may lie in two subjects.
 */
export interface Subject {
  routes?(api: Api, server: Server): void
  openRoutes?(api: OpenApi, server: Server): void
  /** Takes the WebSockets at an address outside of `/api`; whoever opens one has yet to say who it is. */
  socket?: { path: string; open(server: Server, socket: WebSocket): void }
  /** Guests only read, except at and below these paths: what is their own, or changes nothing. */
  guestsMayWrite?: string[]
  /** Paths that answer while the firm still waits for the person's second factor or phone. */
  openDuringSetup?: string[]
  /** Gives a new firm or private space the records with which it begins. */
  setUpFirm?(firm: Firm): void
  /** Adds believable records to the demo workshop, once. */
  addDemo?(demo: Demo): void | Promise<void>
  /** The same for the smaller demo firms. */
  addDemoTo?: { [Firm in keyof OtherDemos]?: (demo: OtherDemos[Firm]) => void | Promise<void> }
  /** The folders of the subjects whose demo records these build on. */
  demoAfter?: string[]
  /** Takes up what the last stop interrupted. */
  resume?(server: Server): void
}

const SOURCE = new URL('../', import.meta.url)
let loading: Promise<Map<string, Subject>> | undefined

/** Every subject by the name of its folder. */
export function loadSubjects(): Promise<ReadonlyMap<string, Subject>> {
  return (loading ??= importSubjects())
}

async function importSubjects() {
  const subjects = new Map<string, Subject>()
  for (const name of readdirSync(SOURCE).sort()) {
    const file = new URL(`${name}/subject.ts`, SOURCE)
    if (file.href === import.meta.url || !existsSync(file)) continue
    subjects.set(name, (await import(/* @vite-ignore */ file.href)).default)
  }
  return subjects
}

/** For routes of which guests have no part; `kept` names what they would see there. */
export const refuseGuests =
  (kept: string): MiddlewareHandler<SignedIn> =>
  async (c, next) => {
    if (c.var.session.role === 'guest') throw forbidden(`Mit einem Gastzugang siehst Du keine ${kept}.`)
    await next()
  }

export const requireAdmin: MiddlewareHandler<SignedIn> = async (c, next) => {
  if (!isAdminRole(c.var.session.role)) throw forbidden()
  await next()
}
