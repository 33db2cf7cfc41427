import type { Page } from '@playwright/test'
import { reachStore } from '../testing/reachStore'

interface CaptureStore {
  ready: boolean
  items: { clientId: string; status: string }[]
  capture(file: File, fields?: object): Promise<{ kind: string; clientId: string }>
  enqueue(input: { blob: File; reserve?: boolean }): Promise<string>
  uploadQueued(clientId: string): Promise<unknown>
  retry(clientId: string): Promise<void>
}

declare global {
  interface Window {
    captures: CaptureStore
  }
}

/** Puts the app's store of captured files at hand as `captures`. To be called once for a page. */
export const reachCaptures = (page: Page) => reachStore(page, 'captures', 'offline')
