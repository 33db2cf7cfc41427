import { createHash, randomUUID } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { addDays, todayIso } from '@vandrel/shared'
import type { Account, Tenant } from '../accounts/accounts'
import { takeIn } from '../documents/intake'
import { applyReading } from '../reading/applyReading'
import { newCompany } from '../office/companyRoutes'
import type { Server } from '../server'
import { demoPapers } from './demoPapers'
import { writePdf } from './writePdf'

const PROJECTS: [name: string, number: string][] = [
  ['Küche Hofer', '2026-014'],
  ['Treppe Familie Aydin', '2026-011'],
  ['Praxiseinrichtung Dr. Lenz', '2026-009'],
]

/** Fills the firm with projects, tasks and papers; the papers are read like any other upload. */
export async function addDemoContent(server: Server, firm: Tenant, owner: Account) {
  const { records, files } = server
  const today = todayIso()
  const shared = { tenantId: firm.id, createdAt: new Date().toISOString() }
  records.put('companies', {
    ...newCompany(firm.id),
    street: 'Gerbergasse 7',
    zip: '74348',
    city: 'Lauffen am Neckar',
    managingDirector: owner.name,
    state: 'BW',
  })
  const projectIds = new Map<string, string>()
  for (const [name, number] of PROJECTS) {
    const id = randomUUID()
    projectIds.set(name, id)
    records.put('cases', { ...shared, id, kind: 'project', name, number, status: 'active', meta: null })
  }
  records.put('tasks', {
    ...shared,
    id: randomUUID(),
    assigneeId: null,
    documentId: null,
    kind: 'reply',
    title: 'Frau Hofer wegen der Arbeitsplatte zurückrufen',
    detail: 'Sie möchte Eiche statt Buche.',
    status: 'open',
    dueDate: addDays(today, 1),
    snoozedUntil: null,
  })
  records.put('deadlines', {
    id: randomUUID(),
    tenantId: firm.id,
    documentId: null,
    caseId: projectIds.get('Praxiseinrichtung Dr. Lenz')!,
    ownerId: owner.id,
    title: 'Aufmaß Praxis Dr. Lenz',
    kind: 'appointment',
    dueDate: addDays(today, 5),
    status: 'open',
    amount: null,
    note: null,
  })

  for (const { fileName, daysAgo, project, tags = [], lines } of demoPapers(today)) {
    const bytes = writePdf(lines)
    const path = files.upload(randomUUID())
    writeFileSync(path, bytes, { mode: 0o600 })
    const { document } = takeIn(
      server,
      { account: owner, tenant: firm, role: 'owner' },
      {
        path,
        fileName,
        mime: 'application/pdf',
        sizeBytes: bytes.length,
        sha256: createHash('sha256').update(bytes).digest('hex'),
        clientId: null,
        fields: { caseId: (project && projectIds.get(project)) ?? '' },
      },
    )
    const createdAt = new Date(Date.now() - daysAgo * 24 * 3_600_000).toISOString()
    records.patch('documents', document.id, { createdAt, tags })
    applyReading(server, document.id, await server.reader.read(files.original(document.id), document.mime))
  }
}
