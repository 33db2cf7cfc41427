/*
 * Judges by the network plugin in the native shell, and by `navigator.connection` in a browser.
 */
import { isNative } from '@/platform/environment'

interface ConnectionInfo {
  type?: string
  saveData?: boolean
}

const FREE_CONNECTIONS = ['unknown', 'wifi', 'ethernet']

/** Whether larger amounts may be loaded without using up somebody's data plan. */
export async function isOnWifi(): Promise<boolean> {
  if (isNative) return isShellOnWifi()
  const { connection } = navigator as Navigator & { connection?: ConnectionInfo }
  if (!connection) return true
  return !connection.saveData && (!connection.type || FREE_CONNECTIONS.includes(connection.type))
}

async function isShellOnWifi() {
  try {
    const { Network } = await import('@capacitor/network')
    const { connected, connectionType } = await Network.getStatus()
    return connected && connectionType === 'wifi'
  } catch {
    // Unlike a browser that tells nothing, a shell whose plugin fails counts as metered: better to
    // load less than to use up a data plan.
    return false
  }
}
