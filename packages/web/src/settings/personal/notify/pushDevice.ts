import type { PushConfig } from '@vandrel/shared/wire/push'
import {
  disableNativePush,
  nativePushPlatform,
  nativePushState,
  registerNativePush,
  type NativePushState,
} from '@/pwa/phonePush'
import {
  currentSubscription,
  disablePush,
  enablePush,
  pushSupport,
  syncPushSubscription,
  type PushSupport,
} from '@/pwa/webPush'

interface PushState {
  isOn: boolean
  /** The system or the browser refuses. */
  isBlocked: boolean
  /** Why it can't be switched on; empty when it can. */
  obstacle: string
}

/** How push messages reach this device. */
export interface PushDevice {
  /** What the texts call it. */
  name: 'Handy' | 'Gerät'
  blockedHint: string
  read(config: PushConfig): Promise<PushState>
  /** Tells the server anew where this device is reached. */
  renew(): Promise<unknown>
  /** Gives the reason when it stays off. What the browser or the server refuses is thrown. */
  enable(): Promise<string | null>
  disable(): Promise<void>
}

const browser: PushDevice = {
  name: 'Gerät',
  blockedHint: 'Im Browser blockiert – erlaube Benachrichtigungen in den Website-Einstellungen.',
  async read({ available }) {
    const { permission } = Notification
    return {
      isOn: permission === 'granted' && (await currentSubscription()) !== null,
      isBlocked: permission === 'denied',
      obstacle: available ? '' : 'Push ist auf dem Server gerade nicht verfügbar.',
    }
  },
  renew: syncPushSubscription,
  async enable() {
    await enablePush()
    return null
  },
  disable: disablePush,
}

const phone: PushDevice = {
  name: 'Handy',
  blockedHint: 'Von Android blockiert – erlaube Benachrichtigungen in den App-Einstellungen.',
  async read(config) {
    const nativeState = await nativePushState()
    return {
      isOn: nativeState === 'on',
      isBlocked: nativeState === 'denied',
      obstacle: phoneObstacle(nativeState, config),
    }
  },
  renew: () => registerNativePush({ ask: false }),
  async enable() {
    if (await registerNativePush({ ask: true, force: true })) return null
    return (await nativePushState()) === 'denied'
      ? 'Android hat Benachrichtigungen blockiert. Erlaube sie unter Einstellungen → Apps → Vandrel → Benachrichtigungen.'
      : 'Das Anmelden bei Google hat nicht geklappt. Versuch es gleich noch einmal.'
  },
  disable: disableNativePush,
}

function phoneObstacle(state: NativePushState, { native }: PushConfig) {
  if (state === 'off-build') {
    return 'Diese App-Version wurde ohne Push gebaut. Die nächste Version bringt ihn mit.'
  }
  return native?.fcm ? '' : 'Push fürs Handy ist auf dem Server noch nicht eingerichtet.'
}

/** The way to this device, or what stands against it. */
export function findPushDevice():
  { device: PushDevice; support: 'ok' } | { device: null; support: PushSupport } {
  if (nativePushPlatform()) return { device: phone, support: 'ok' }
  const support = pushSupport()
  return support === 'ok' ? { device: browser, support } : { device: null, support }
}
