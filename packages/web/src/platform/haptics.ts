import { isNative } from './environment'

const TAP_MS = 25

async function tapInShell() {
  const { Haptics, ImpactStyle } = await import('@capacitor/haptics')
  await Haptics.impact({ style: ImpactStyle.Light })
}

const vibrate = () => void navigator.vibrate?.(TAP_MS)

/** A short tap in the user's hand, where the device can give one. */
export async function hapticTap(inShell = isNative): Promise<void> {
  if (inShell) await tapInShell().catch(vibrate)
  else vibrate()
}
