import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { createApprovals, type Approvals } from './accounts/approvals'
import type { Account, Device, Membership, Tenant } from './accounts/accounts'
import { createThrottle, type Throttle } from './accounts/throttle'
import { createTickets, type Tickets } from './accounts/tickets'
import { RecordStore } from './storage/recordStore'
import { loadSecrets, type Secrets } from './storage/secrets'

export interface Tables {
  accounts: Account
  tenants: Tenant
  memberships: Membership
  devices: Device
}

export interface ServerOptions {
  /** The folder that keeps everything between two starts. */
  data: string
  /** The folder of the built client. */
  client: string
  tokenLifetimeS: number
}

/** What the routes of every subject share. */
export interface Server {
  options: ServerOptions
  records: RecordStore<Tables>
  secrets: Secrets
  throttle: Throttle
  tickets: Tickets
  approvals: Approvals
}

export function openServer(options: ServerOptions): Server {
  mkdirSync(options.data, { recursive: true, mode: 0o700 })
  const secrets = loadSecrets(options.data)
  return {
    options,
    secrets,
    records: new RecordStore<Tables>(join(options.data, 'records.ndjson')),
    throttle: createThrottle(),
    tickets: createTickets(secrets.ticketKey),
    approvals: createApprovals(),
  }
}
