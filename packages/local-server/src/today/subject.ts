/*
 * Answers the request for the day's page by gathering tasks, deadlines, papers and appointments
 * for one session. Papers, open work and running deadlines are each fetched once, and the lists,
 * the numbers and the hints are all drawn from those, so they agree within one answer.
 */
import { todayIso } from '@vandrel/shared'
import type { TodayOverview } from '@vandrel/shared/wire/today'
import { eventItems } from '../calendar/range'
import type { Subject } from '../core/subject'
import { deadlines, describeDeadline, soonestFirst } from '../deadlines/deadlines'
import { describeSummary } from '../documents/describeDocument'
import { cameSinceYesterday, counts, documentsOf } from '../documents/documents'
import { openWork } from '../tasks/dueTodos'
import { describeTask } from '../tasks/tasks'
import { deadlineHint, zonesStatus } from './overview'

export default {
  routes(api) {
    api.get('/today', (c) => {
      const { session } = c.var
      const documents = documentsOf(session).filter(counts)
      const withStatus = (wanted: string) => documents.filter(({ status }) => status === wanted)
      const open = openWork(session)
      const running = deadlines(session).where('status', 'open').sort(soonestFirst)
      // Lists are cut but their numbers are not: with 60 open tasks, `needsYou` holds 50 and
      // `stats.needsYou` says 60. Deadlines stay uncut. In `focus`, a deadline without a hint
      // turns into an empty array, which `flatMap` drops, so no null reaches the client.
      return c.json({
        greeting: '',
        dateLabel: '',
        needsYou: open.slice(0, 50).map((task) => describeTask(session, task)),
        deadlines: running.map((deadline) => describeDeadline(session, deadline)),
        recent: documents.slice(0, 10).map((document) => describeSummary(session, document)),
        stats: {
          needsYou: open.length,
          needsReview: withStatus('needs_review').length,
          filedSinceYesterday: withStatus('filed').filter(cameSinceYesterday()).length,
        },
        processing: withStatus('processing').length,
        overview: {
          appointments: eventItems(session, { from: todayIso(), to: todayIso() }),
          focus: running.flatMap((deadline) => deadlineHint(session, deadline) ?? []),
          zones: zonesStatus(session, documents),
        },
      } satisfies TodayOverview)
    })
  },
} satisfies Subject
