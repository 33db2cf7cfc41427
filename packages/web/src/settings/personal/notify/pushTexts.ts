import type { PushSupport } from '@/pwa/webPush'

const NOTES: Readonly<Record<Exclude<PushSupport, 'ok'>, string>> = {
  native:
    'In der App auf diesem Gerät gibt es (noch) keine Push-Benachrichtigungen. Im Browser oder als installierte Web-App geht es.',
  'ios-install':
    'Auf dem iPhone: Tipp auf „Teilen“ → „Zum Home-Bildschirm“ und öffne Vandrel von dort. Dann kannst Du Push hier einschalten.',
  'no-sw': 'Push braucht die installierte Web-App über https. In dieser Umgebung geht es nicht.',
  unsupported: 'Dieser Browser kann keine Push-Benachrichtigungen empfangen.',
}

/** Why this device has no switch for push; null when it has one. */
export function noPushNote(support: PushSupport, isDesktopApp: boolean): string | null {
  if (support === 'ok') return null
  return isDesktopApp
    ? 'In der Windows-App kommen Meldungen direkt von Vandrel, solange die App läuft – auch minimiert. Ein- und ausschalten oben bei „Systembenachrichtigung“.'
    : NOTES[support]
}

/** What is true of push here; `devices` counts this one and the user's others. */
export function pushDescription(
  support: PushSupport,
  isDesktopApp: boolean,
  isOn: boolean,
  devices: number,
): string {
  if (isDesktopApp) return 'Windows-Meldungen, solange Vandrel läuft.'
  if (support !== 'ok') return 'Auf diesem Gerät nicht möglich.'
  if (!isOn) return 'Wichtiges direkt aufs Handy – auch wenn die App zu ist.'
  if (devices <= 1) return 'An auf diesem Gerät.'
  return `An auf diesem und ${devices - 1} weiteren ${devices === 2 ? 'Gerät' : 'Geräten'}.`
}

/** What came of a test message that reached `sent` devices; null when it reached none. */
export function testSentText(sent: number): string | null {
  if (sent === 1) return 'Test geschickt – gleich sollte er aufpoppen.'
  return sent > 1 ? `Test an ${sent} Geräte geschickt.` : null
}
