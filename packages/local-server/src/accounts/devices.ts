/*
 * Stores paired phones in a server table and looks them up by owner; of a phone's key pair a row
 * has the public half.
 */
import { serverTable, type Server } from '../core/server'

/** A phone that vouches for its owner's sign-ins. */
export interface Device {
  id: string
  userId: string
  name: string
  publicKey: { kty: 'EC'; crv: 'P-256'; x: string; y: string }
  createdAt: string
  lastUsedAt: string | null
}

export const devices = serverTable<Device>('devices')

export const devicesOf = (server: Server, userId: string) => devices(server).where('userId', userId)
