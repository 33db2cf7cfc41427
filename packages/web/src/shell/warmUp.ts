import type { Router } from 'vue-router'
import { isApiError } from '@/api/errors'
import { isLoadFailure, reportUnless } from '@/platform/failures'
import { networkOnline, onNetworkChange } from '@/platform/network'
import { pathWithin } from '@/router/navViews'
import { lazyRouteComponents } from '@/router/prefetch'
import { runWhenIdle } from './runWhenIdle'

type Task = () => unknown

interface WarmUpOptions {
  /** Gives the loads of data that the device needs, ahead of the screens' code. */
  dataLoaders?: () => Promise<Task[]>
  idle?: (callback: () => void) => void
}

/** A screen whose code nobody is likely to need next. */
const LEFT_OUT = ['/login', '/entwickler', '/__design']

interface Connection {
  saveData?: boolean
  effectiveType?: string
}

function isSlowConnection() {
  const { connection } = navigator as Navigator & { connection?: Connection }
  return connection?.saveData === true || /(^|-)2g$/.test(connection?.effectiveType ?? '')
}

/** Runs the tasks one at a time, each in an idle slot; a failure never stops the next. */
function runChain(tasks: readonly Task[], idle: (callback: () => void) => void): () => void {
  let stopped = false
  let stopWaiting = () => {}
  const next = (index: number) => {
    const task = tasks[index]
    if (!task || stopped) return
    // A browser remembers a module that it couldn't fetch until the page is loaded anew.
    if (!networkOnline()) {
      stopWaiting = onNetworkChange((isOnline) => {
        if (!isOnline) return
        stopWaiting()
        next(index)
      })
      return
    }
    idle(async () => {
      if (stopped) return
      try {
        await task()
      } catch (error) {
        reportUnless(error, isApiError, isLoadFailure) // it loads again when it is really needed.
      }
      next(index + 1)
    })
  }
  next(0)
  return () => {
    stopped = true
    stopWaiting()
  }
}

let stopRunning: (() => void) | null = null

/** Loads in idle time what the user will open next. Only one warm-up runs; gives the function that stops it. */
export function startWarmUp(router: Router, { dataLoaders, idle = runWhenIdle }: WarmUpOptions): () => void {
  if (stopRunning) return stopRunning
  if (isSlowConnection()) return () => {}

  const screens = router
    .getRoutes()
    .filter(({ path, meta }) => !meta.public && !LEFT_OUT.some((prefix) => pathWithin(path, prefix)))
  const tasks: Task[] = lazyRouteComponents(screens)

  let stopped = false
  let stopData = () => {}
  if (dataLoaders) {
    tasks.unshift(async () => {
      const loaders = await dataLoaders()
      if (!stopped) stopData = runChain(loaders, idle)
    })
  }
  const stopScreens = runChain(tasks, idle)

  const stop = () => {
    stopped = true
    stopScreens()
    stopData()
    if (stopRunning === stop) stopRunning = null
  }
  stopRunning = stop
  return stop
}

export const stopWarmUp = () => stopRunning?.()
