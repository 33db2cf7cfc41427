/*
 * Checks the push description outside the desktop app. The device number includes this one, so 2
 * reads as one further device and 3 as two.
 */
import { expect, it } from 'vitest'
import type { PushSupport } from '@/pwa/webPush'
import { pushDescription } from './pushTexts'

it.each<[string, PushSupport, boolean, number]>([
  ['An auf diesem Gerät.', 'ok', true, 0],
  ['An auf diesem und 1 weiteren Gerät.', 'ok', true, 2],
  ['An auf diesem und 2 weiteren Geräten.', 'ok', true, 3],
  ['Wichtiges direkt aufs Handy – auch wenn die App zu ist.', 'ok', false, 3],
  ['Auf diesem Gerät nicht möglich.', 'ios-install', false, 1],
])('says "%s"', (text, support, isOn, devices) => {
  expect(pushDescription(support, false, isOn, devices)).toBe(text)
})
