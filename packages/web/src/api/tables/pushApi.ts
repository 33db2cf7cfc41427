import type { PushConfig, PushPrefs, PushPrefsChange, SubscriptionBody } from '@vandrel/shared/wire/push'
import { apiRequest } from '@/api/client'

/** "Android-App (Pixel 8)", so that users know their phone again in the list of devices. */
export function androidDeviceLabel(agent = navigator.userAgent): string {
  const model = /Android [\d.]+; ([^;)]+)/.exec(agent)?.[1]?.trim()
  return (model ? `Android-App (${model})` : 'Android-App').slice(0, 300)
}

/** Where this user's devices are reached, and with what. */
export const pushApi = {
  config: () => apiRequest<PushConfig>('GET', '/api/push'),
  savePrefs: (prefs: PushPrefsChange) => apiRequest<PushPrefs>('PUT', '/api/push/prefs', { body: prefs }),
  subscribe: (body: SubscriptionBody) => apiRequest('POST', '/api/push/subscribe', { body }),
  unsubscribe: (endpoint: string) => apiRequest('POST', '/api/push/unsubscribe', { body: { endpoint } }),
  test: () => apiRequest<{ sent: number }>('POST', '/api/push/test', { body: {} }),
  nativeRegister: (token: string) =>
    apiRequest('POST', '/api/push/native/register', {
      body: { token, platform: 'android', device: androidDeviceLabel() },
    }),
  nativeUnregister: (token: string) => apiRequest('POST', '/api/push/native/unregister', { body: { token } }),
}
