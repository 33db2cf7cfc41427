import type { Locator, Page } from '@playwright/test'

const SLOWED = 4 // a mid-range phone beside this machine
const PRESS_MS = 70 // a brisk click or tap
const REST_MS = 400 // until nothing moves any more

export async function slowDown(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED })
  return session
}

/**
 * Somebody at a slowed processor who presses and types for real. Each step tells in milliseconds how long it kept the
 * page busy: script, style and layout until the result could be painted, without the wait for the screen.
 */
export async function slowUser(page: Page, { hasTouch = false }) {
  const session = await slowDown(page)
  const watch = await page.evaluateHandle(startStopwatch)

  async function timed(act: () => Promise<unknown>, rest = REST_MS) {
    await act()
    await page.waitForTimeout(rest)
    return watch.evaluate((stopwatch) => stopwatch.splice(0).reduce((sum, time) => sum + time, 0))
  }

  /** Nothing has the focus, and nothing is left of the step before. */
  const lookAway = () => timed(() => page.evaluate(() => (document.activeElement as HTMLElement).blur()))

  async function press(target: Locator) {
    await lookAway()
    await target.scrollIntoViewIfNeeded()
    const { x, y, width, height } = (await target.boundingBox())!
    const point = { x: x + width / 2, y: y + height / 2 }
    const touch = (type: 'touchStart' | 'touchEnd') =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchStart' ? [point] : [] })
    if (!hasTouch) await page.mouse.move(point.x, point.y)
    return {
      down: await timed(() => (hasTouch ? touch('touchStart') : page.mouse.down()), PRESS_MS),
      up: await timed(() => (hasTouch ? touch('touchEnd') : page.mouse.up())),
    }
  }

  /** A click out of the blue, without a press or a focus before it. */
  async function clickByScript(target: Locator) {
    await lookAway()
    return timed(() =>
      target.evaluate(async (element: HTMLElement, stopwatch) => {
        const start = performance.now()
        element.click()
        for (let turn = 0; turn < 20; turn += 1) await Promise.resolve() // what the click set off
        document.body.getBoundingClientRect()
        stopwatch.push(performance.now() - start)
      }, watch),
    )
  }

  return {
    press,
    clickByScript,
    key: (key: string) => timed(() => page.keyboard.press(key)),
  }
}

/** Runs in the page. Between two listeners of a real event the browser does all that the first one has set off. */
function startStopwatch() {
  const times: number[] = []
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'keydown', 'input']) {
    let start = 0
    window.addEventListener(type, () => (start = performance.now()), { capture: true })
    window.addEventListener(type, (event) => {
      if (!event.isTrusted) return
      document.body.getBoundingClientRect()
      times.push(performance.now() - start)
    })
  }
  return times
}

/** Notes every task above 50 ms from now on. What it returns gives their durations since it was last called. */
export async function watchLongTasks(page: Page) {
  const seen = await page.evaluateHandle(() => {
    const durations: number[] = []
    const observer = new PerformanceObserver((list) =>
      durations.push(...list.getEntries().map((task) => task.duration)),
    )
    observer.observe({ type: 'longtask' })
    return durations
  })
  return () => seen.evaluate((durations) => durations.splice(0))
}
