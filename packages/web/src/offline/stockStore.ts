import type { LibraryAction } from '@vandrel/shared/wire/actions'
import type { CaseRecord } from '@vandrel/shared/wire/cases'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import type { DBSchema } from 'idb'
import { hasIndexedDb, sharedConnection } from './deviceDatabase'

/** What a user has on the device for work away from the office, exactly as the server sent it. */
export interface OfflineStock {
  userId: string
  /** Missing in the stock of older versions. */
  tenantId?: string | null
  savedAt: number
  projects: CaseRecord[]
  forms: FormRecord[]
  actions: LibraryAction[]
}

/** Holds one stock: the device's. */
export interface StockStore {
  get(): Promise<OfflineStock | null>
  put(stock: OfflineStock): Promise<void>
  clear(): Promise<void>
}

interface StockSchema extends DBSchema {
  stock: { key: string; value: OfflineStock }
}

export function databaseStockStore(): StockStore {
  const connection = sharedConnection<StockSchema>(
    'zandro-stock',
    1,
    (database) => void database.createObjectStore('stock'),
  )
  return {
    get: async () => (await (await connection()).get('stock', 'current')) ?? null,
    put: async (stock) => void (await (await connection()).put('stock', stock, 'current')),
    clear: async () => (await connection()).clear('stock'),
  }
}

export function memoryStockStore(): StockStore {
  let held: OfflineStock | null = null
  return {
    get: async () => held,
    put: async (stock) => void (held = stock),
    clear: async () => void (held = null),
  }
}

let chosen: StockStore | undefined

export const stockStore = () => (chosen ??= hasIndexedDb() ? databaseStockStore() : memoryStockStore())
