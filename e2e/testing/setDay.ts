import type { Page } from '@playwright/test'

const RealDate = Date
let shiftMs = 0

/** A shifted clock: time goes on from there. */
class ShiftedDate extends RealDate {
  constructor(...parts: unknown[]) {
    super(...((parts.length > 0 ? parts : [RealDate.now() + shiftMs]) as []))
  }
  static override now = () => RealDate.now() + shiftMs
}

/** Makes it the morning of that day for the page and for the server, which runs in the test's own process. */
export async function setDay(page: Page, day: string) {
  const morning = new RealDate(`${day}T09:00`)
  shiftMs = morning.getTime() - RealDate.now()
  globalThis.Date = ShiftedDate as DateConstructor
  await page.clock.install({ time: morning })
}

export function endSetDay() {
  globalThis.Date = RealDate
}
