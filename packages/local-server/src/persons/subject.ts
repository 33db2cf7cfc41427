import { isRecord, normalizeSearchText, type RecordKind } from '@vandrel/shared'
import type { Guardian, NewPersonRecord, PersonRecordList } from '@vandrel/shared/wire/persons'
import type { MiddlewareHandler } from 'hono'
import type { SignedIn, Subject } from '../core/subject'
import { Input, readInput } from '../http/input'
import { invalid, notFound } from '../http/refusal'
import { addDemoPersons } from './demoPersons'
import { describeRecord, summarize } from './describeRecord'
import { addPerson } from './newPerson'
import { byName, persons, recordKindsOf } from './records'

const MOST_GUARDIANS = 6

const requireRecords: MiddlewareHandler<SignedIn> = async (c, next) => {
  if (recordKindsOf(c.var.session).length === 0)
    throw notFound('Akten gibt es mit den Paketen Praxis, Pflege oder Schule & Kita.')
  await next()
}

export default {
  routes(api) {
    api.use('/akten/*', requireRecords)

    api.get('/akten', (c) => {
      const { session } = c.var
      const { kind, q = '' } = c.req.query()
      const words = normalizeSearchText(q)
      const found = persons(session)
        .sorted(byName)
        .filter((person) => !kind || person.kind === kind)
        .filter(({ name, pseudonym }) => normalizeSearchText(`${name} ${pseudonym}`).includes(words))
      return c.json({
        items: found.map((person) => summarize(session, person)),
        kinds: recordKindsOf(session),
      } satisfies PersonRecordList)
    })

    api.post('/akten', async (c) => {
      const { session } = c.var
      const { id, pseudonym } = addPerson(session, readPerson(await readInput(c), recordKindsOf(session)))
      return c.json({ id, pseudonym }, 201)
    })

    api.get('/akten/:id', (c) =>
      c.json(describeRecord(c.var.session, persons(c.var.session).require(c.req.param('id')))),
    )
  },

  addDemoTo: { foundation: ({ owner }) => addDemoPersons(owner) },
} satisfies Subject

function readPerson(input: Input, kinds: readonly RecordKind[]): NewPersonRecord {
  return {
    kind: input.oneOf('kind', kinds),
    name: input.text('name', { label: 'Der Name', max: 200 }),
    birthDate: input.date('birthDate'),
    group: input.optionalText('group', { label: 'Die Gruppe', max: 120 }),
    family: input.optionalText('family', { label: 'Die Familie', max: 120 }),
    guardians: readGuardians(input.values.guardians),
  }
}

function readGuardians(values: unknown): Guardian[] {
  if (!Array.isArray(values)) return []
  return values
    .filter(isRecord)
    .slice(0, MOST_GUARDIANS)
    .map((value) => {
      const guardian = new Input(value)
      const email = guardian.text('email', { label: 'Die Mail der Eltern', max: 200 })
      if (!/^[^\s@]+@[^\s@]+$/.test(email)) throw invalid('email', 'Die Mail der Eltern ist ungültig.')
      return {
        name: guardian.optionalText('name') ?? '',
        email,
        lang: guardian.optionalText('lang', { max: 20 }),
      }
    })
}
