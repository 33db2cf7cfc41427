/** The part of a service worker's world that the types of a page don't know. */
export interface WorkerScope {
  readonly location: Location
  readonly registration: ServiceWorkerRegistration
  readonly clients: {
    claim(): Promise<void>
    matchAll(options: { type: 'window'; includeUncontrolled: boolean }): Promise<readonly AppWindow[]>
    openWindow(url: string): Promise<AppWindow | null>
  }
  skipWaiting(): Promise<void>
  addEventListener<Type extends keyof WorkerEvents>(
    type: Type,
    listener: (event: WorkerEvents[Type]) => void,
  ): void
  /** Written to the top of the worker by the build. */
  readonly __PRECACHE__?: { version: string; urls: string[] }
}

interface WorkerEvents {
  install: ExtendableEvent
  activate: ExtendableEvent
  message: ExtendableEvent & { readonly data: unknown }
  fetch: FetchEvent
  push: ExtendableEvent & { readonly data: PushMessage | null }
  notificationclick: ExtendableEvent & { readonly notification: Notification }
}

export interface ExtendableEvent extends Event {
  /** Keeps the worker alive until the work is done. */
  waitUntil(work: Promise<unknown>): void
}

export interface FetchEvent extends ExtendableEvent {
  readonly request: Request
  respondWith(answer: Promise<Response>): void
}

export interface PushMessage {
  json(): unknown
  text(): string
}

export interface AppWindow {
  readonly url: string
  focus(): Promise<AppWindow>
  /** Missing where the platform lets no worker steer a window. */
  navigate?(url: string): Promise<AppWindow | null>
  postMessage(message: unknown): void
}

export const scope = globalThis as unknown as WorkerScope

export const ownPath = ({ pathname, search, hash }: URL) => pathname + search + hash
