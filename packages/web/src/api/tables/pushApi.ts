import { apiRequest } from '@/api/client'

/** What the user wants to be told of, kept at the server. */
export interface PushPrefs {
  /** IANA name, for the quiet hours. */
  timeZone: string
  /** On or off by the kind of message. */
  types: Record<string, boolean>
  /** Hours from 0 to 23. */
  quiet: { enabled: boolean; start: number; end: number }
}

export interface PushConfig {
  /** The server can send to browsers. */
  available: boolean
  publicKey: string
  /** The server can send to phones. */
  native: { fcm: boolean }
  prefs: PushPrefs
  devices?: unknown[]
  types?: { id: string; label: string }[]
}

export interface SubscriptionBody {
  endpoint: string
  keys: { p256dh: string; auth: string }
  userAgent: string
}

/** "Android-App (Pixel 8)", so that users know their phone again in the list of devices. */
export function androidDeviceLabel(agent = navigator.userAgent): string {
  const model = /Android [\d.]+; ([^;)]+)/.exec(agent)?.[1]?.trim()
  return (model ? `Android-App (${model})` : 'Android-App').slice(0, 300)
}

/** Where this user's devices are reached, and with what. */
export const pushApi = {
  config: () => apiRequest<PushConfig>('GET', '/api/push'),
  savePrefs: (prefs: Partial<PushPrefs>) => apiRequest<PushPrefs>('PUT', '/api/push/prefs', { body: prefs }),
  subscribe: (body: SubscriptionBody) => apiRequest('POST', '/api/push/subscribe', { body }),
  unsubscribe: (endpoint: string) => apiRequest('POST', '/api/push/unsubscribe', { body: { endpoint } }),
  test: () => apiRequest<{ sent: number }>('POST', '/api/push/test', { body: {} }),
  nativeRegister: (token: string) =>
    apiRequest('POST', '/api/push/native/register', {
      body: { token, platform: 'android', device: androidDeviceLabel() },
    }),
  nativeUnregister: (token: string) => apiRequest('POST', '/api/push/native/unregister', { body: { token } }),
}
