import { randomUUID } from 'node:crypto'
import { together, wholeFirm, type Session } from '../core/session'
import { circulations } from '../mailroom/circulations'
import { tellApprovers } from '../tasks/approvals'
import { isUnfinished, tasks } from '../tasks/tasks'
import { runs } from '../workflows/runs'

const NEW_VERSION = 'neue Version'

/**
 * Whoever has the former version before them must not approve the new one with it: each request that waits gives way to
 * another one, also where a workflow or a circulation waits for it.
 */
export function askAnew(session: Session, documentId: string) {
  const firm = wholeFirm(session)
  const now = new Date().toISOString()
  const ofPaper = tasks(firm).where('documentId', documentId)
  together(session, () => {
    for (const former of ofPaper.filter((task) => task.kind === 'approve' && isUnfinished(task))) {
      const id = randomUUID()
      const details = former.detail.split(' · ').filter((part) => part && part !== NEW_VERSION)
      const detail = [...details, NEW_VERSION].join(' · ')
      tasks(firm).patch(former.id, { status: 'dismissed', closedAt: now })
      const task = tasks(firm).put({
        ...former,
        ...{ id, detail, status: 'open', createdAt: now, snoozedUntil: null, snoozedBy: [] },
      })
      const follow = (taskId: string) => (taskId === former.id ? id : taskId)
      for (const run of runs(firm).where('documentId', documentId))
        runs(firm).patch(run.id, { taskIds: run.taskIds.map(follow) })
      for (const { id: circulationId, stations } of circulations(firm).where('documentId', documentId))
        circulations(firm).patch(circulationId, {
          stations: stations.map((one) => ({ ...one, taskId: one.taskId && follow(one.taskId) })),
        })
      tellApprovers(session, task, 'Neue Version: bitte freigeben')
    }
  })
}
