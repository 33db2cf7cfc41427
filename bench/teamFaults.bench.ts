/*
 * Lets three people write in one channel over bad lines and checks that all of them end up with
 * the same complete list. joinTalk gives each person a device and a line, and talk sends the
 * messages and now and then loads the app anew. Then the lines are mended, sendRest repeats what
 * was refused, and wholeThread reads each person's list until the three agree or time is up. The
 * app is driven through its own store on window.team, not through its buttons.
 */
import type { Page } from '@playwright/test'
import { demoPeople } from '@vandrel/local-server'
import type { TeamMessage } from '@vandrel/shared/wire/team'
import { setTimeout as sleep } from 'node:timers/promises'
import { reachStore } from '../e2e/testing/reachStore.ts'
import { arrivalsMeasured, connectionsMeasured, handOver, runFaults, SEED } from './faults.ts'
import { signIn } from './pages.ts'

const PEOPLE = ['owner', 'admin', 'member'] as const
const MESSAGES_PER_PERSON = 100
/**
 * The chance that the server seems to turn a message down with 422, while the line is bad.
 */
const REFUSED = 0.05
const LONGEST_WAIT_MS = 240_000
const LAST_EVENTS_MS = 30_000 // on their way to a busy machine

interface TeamStore {
  channels: { id: string; name: string }[]
  pending: { clientId: string; status: string }[]
  thread(id: string): { items: TeamMessage[]; hasOlder: boolean }
  send(channelId: string, message: { text: string }): Promise<string>
  retryPending(clientId: string): Promise<void>
  loadOlder(id: string): Promise<boolean>
}

declare global {
  interface Window {
    team: TeamStore
  }
}

/** Three people send 300 messages while their lines break, answers get lost and their apps are loaded anew. */
export default () =>
  runFaults(async ({ url, random, connectBadly, openDevice }) => {
    const counts = { reloads: 0, resent: 0 }
    const written: string[] = []

    async function joinTalk(person: (typeof PEOPLE)[number]) {
      const line = await connectBadly(0.07)
      const page = await (await openDevice(line.url)).newPage()
      // The store's access and the refusing route are set up before handOver opens the app, so
      // that they hold from its first load.
      await reachStore(page, 'team', 'team')
      // A refused message ends as not sent, and waits for its writer.
      await page.route(/\/messages$/, (route) =>
        line.isBad && random() < REFUSED ? route.fulfill({ status: 422, json: {} }) : route.fallback(),
      )
      await handOver(page, await signIn(url, demoPeople[person].login), '/team')
      // While the store is missing this compares undefined with 0, which is false, so it waits for
      // the store as well as for the channels.
      await page.waitForFunction(() => window.team?.channels.length > 0)
      return { person, page, line }
    }

    const devices = await Promise.all(PEOPLE.map(joinTalk))
    const [first] = devices
    const channelId = await first!.page.evaluate(
      () => window.team.channels.find(({ name }) => name === 'Küche Hofer')!.id,
    )
    const open = async ({ page, line }: (typeof devices)[number]) => {
      line.isBad = false // the app itself comes whole: here it is the messages that are tried
      await page.goto(`/team/${channelId}`)
      await page.waitForFunction((id) => window.team?.thread(id).items.length > 0, channelId)
      line.isBad = true
    }

    async function talk(device: (typeof devices)[number]) {
      await open(device)
      for (let sent = 0; sent < MESSAGES_PER_PERSON; sent++) {
        // Person and number make the text unique, such as "admin 17", so copies can be counted by
        // text alone.
        const text = `${device.person} ${sent}`
        await device.page.evaluate(([id, text]) => window.team.send(id, { text }), [channelId, text] as const)
        written.push(text)
        await sleep(random() * 60)
        if (random() < 0.06) {
          counts.reloads += 1
          await open(device)
        }
      }
    }
    await Promise.all(devices.map(talk))

    // All lines are mended before anything is sent again, so that no repeated message is refused
    // by the route above.
    for (const { line } of devices) line.isBad = false
    await Promise.all(devices.map(async ({ page }) => (counts.resent += await sendRest(page))))
    let lists: Awaited<ReturnType<typeof wholeThread>>[]
    let isSame: boolean
    const end = Date.now() + LAST_EVENTS_MS
    do {
      await sleep(1000)
      lists = await Promise.all(devices.map(({ page }) => wholeThread(page, channelId)))
      // Equal lists give equal strings, and a set keeps those only once: size 1 means that all
      // three people see the same. An event still on its way gets another round, until 30 seconds
      // are over.
      isSame = new Set(lists.map((list) => JSON.stringify(list))).size === 1
    } while (!isSame && Date.now() < end)

    const [list = []] = lists
    // 1 for each text is right, 0 is lost, 2 is doubled. The first person's list is enough here,
    // as differences from the others are measured separately.
    const copies = written.map((text) => list.filter((message) => message.text === text).length)
    // Each number must be higher than the one before: 5, 6, 6 fails just as 5, 7, 6 does.
    const isOrdered = list.every(({ seq }, at) => at === 0 || seq > list[at - 1]!.seq)
    const waiting = await Promise.all(
      devices.map(({ page }) => page.evaluate(() => window.team.pending.length)),
    )

    return [
      { what: `Messages written (seed ${SEED})`, value: written.length, unit: 'messages' },
      ...connectionsMeasured(devices.map(({ line }) => line)),
      { what: 'App loaded anew', value: counts.reloads, unit: 'times' },
      { what: 'Ended as not sent, and sent again by hand', value: counts.resent, unit: 'messages' },
      { what: 'Still on the devices', value: waiting.reduce((a, b) => a + b), unit: 'messages', limit: 0 },
      ...arrivalsMeasured(copies, 'messages'),
      { what: 'People who see another list', value: isSame ? 0 : 1, unit: '', limit: 0 },
      { what: 'Lists out of order', value: isOrdered ? 0 : 1, unit: '', limit: 0 },
    ]
  })

/** Presses "send again" on whatever has ended as not sent, until nothing is left; gives how many had. */
async function sendRest(page: Page): Promise<number> {
  // A message that fails again is sent again, but counts once.
  const resent = new Set<string>()
  for (const end = Date.now() + LONGEST_WAIT_MS; Date.now() < end; await sleep(500)) {
    const pending = await page.evaluate(() =>
      window.team.pending.map(({ clientId, status }) => ({ clientId, status })),
    )
    if (pending.length === 0) break
    for (const { clientId, status } of pending) {
      // The others are still under way, and sending them is left to the app.
      if (status !== 'failed') continue
      resent.add(clientId)
      await page.evaluate((id) => window.team.retryPending(id), clientId)
    }
  }
  return resent.size
}

/** What the person sees, up to the first message. */
function wholeThread(page: Page, channelId: string) {
  return page.evaluate(async (id) => {
    // The store holds only part of a long thread at first. Without loading the rest, early
    // messages would look lost.
    while (window.team.thread(id).hasOlder) await window.team.loadOlder(id)
    // Only these three fields are compared, so that anything else a device keeps with a message
    // does not make the lists differ.
    return window.team.thread(id).items.map(({ id, seq, text }) => ({ id, seq, text }))
  }, channelId)
}
