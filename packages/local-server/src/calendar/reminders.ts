import { addDays, todayIso } from '@vandrel/shared'
import { together, userTable, type Firm } from '../core/session'
import { notify } from '../notifications/notifications'
import { sessionsIn } from '../people/colleagues'
import { events, spokenMoment } from './events'
import { eventItems } from './range'

const reminded = userTable<{ id: string }>('remindedEvents')

/** The wall clock's time; an all-day event begins and ends at midnight. */
const momentOf = (time: string) => Date.parse(time.includes('T') ? time : `${time}T00:00`)

/** Reminds everybody in whose calendar an event stands, once of each time, and late rather than never until it is over. */
export function remindOfEvents(firm: Firm) {
  const today = todayIso()
  const soon = { from: today, to: addDays(today, 1) } // the longest choice is a day ahead
  for (const session of sessionsIn(firm))
    for (const { refId, title, start, end, href } of eventItems(session, soon)) {
      const { reminderMinutes } = events(firm).require(refId)
      if (reminderMinutes === null || momentOf(end!) <= Date.now()) continue
      const id = `${refId} ${start} ${reminderMinutes}` // moved, or with another reminder, it is due anew
      if (momentOf(start) - reminderMinutes * 60_000 > Date.now() || reminded(session).get(id)) continue
      together(firm, () => {
        reminded(session).put({ id })
        const body = `${title} · ${spokenMoment(start)}`
        notify(firm, session.account.id, { kind: 'deadline', title: 'Erinnerung', body, href })
      })
    }
}
