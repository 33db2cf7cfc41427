import { docPlainText, makeNode, makeText, paragraph } from '@vandrel/shared'
import type { FullNote, NoteSave } from '@vandrel/shared/wire/notes'
import { afterEach, expect, it, vi } from 'vitest'
import { notesApi } from '@/api/tables/notesApi'
import type { NoteOp } from './noteOps'
import { sendJoined } from './sendJoined'

const textOf = (lines: readonly string[]) => ({
  title: 'Einkauf',
  content: makeNode(
    'doc',
    lines.map((line) => paragraph(makeText(line))),
  ),
})

/** Always the same numbers from 0 to 1 for a seed. */
function randomFrom(seed: number) {
  let state = seed * 7919
  return () => (state = (state * 16807 + 11) % 2147483647) / 2147483647
}

/** Takes every save, as the real one does, and keeps what a stale one has overwritten. */
function pageServer(lines: readonly string[]) {
  let page = { ...textOf(lines), version: 1 }
  const overwritten: (typeof page)[] = []
  const list = () =>
    overwritten.map((_, at) => ({ id: String(at), reason: 'conflict', createdAt: String(1000 + at) }))
  return {
    get: () => page as FullNote,
    list,
    version: (id: string) => overwritten[Number(id)],
    save({ baseVersion, ...text }: NoteSave) {
      const conflict = baseVersion < page.version
      if (conflict) overwritten.push(page)
      page = { ...text, version: page.version + 1 }
      return { note: page, conflict }
    },
  }
}

afterEach(() => vi.restoreAllMocks())

/** Gives the words that two people have typed at the same time, and those that stand on the page in the end. */
async function writeTogether(seed: number) {
  const random = randomFrom(seed)
  const start = ['Anfang', 'Ende']
  const server = pageServer(start)
  const underWay: (() => void)[] = []
  /** Arrives when it is its turn, and so does the answer. */
  async function call<T>(work: () => T) {
    await new Promise<void>((resolve) => underWay.push(resolve))
    const answer = work()
    await new Promise<void>((resolve) => underWay.push(resolve))
    return answer
  }
  vi.spyOn(notesApi, 'versions').mockImplementation(() => call(server.list) as never)
  vi.spyOn(notesApi, 'version').mockImplementation((_, id) => call(() => server.version(id)) as never)

  const typed = [...start]
  const people = ['a', 'b'].map((name) => ({
    name,
    lines: [...start],
    saved: start,
    version: 1,
    isSaving: false,
  }))
  type Person = (typeof people)[number]
  const isBehind = ({ lines, saved, isSaving }: Person) => isSaving || lines.join() !== saved.join()

  function type({ name, lines }: Person) {
    const word = `${name}${typed.length}.`
    typed.push(word)
    const last = lines.findLastIndex((line) => line.startsWith(name))
    if (last < 0 || random() < 0.3) lines.splice(Math.ceil(random() * lines.length), 0, word)
    else lines[last] += ` ${word}`
  }

  async function save(person: Person) {
    const [lines, writtenOn] = [[...person.lines], { ...textOf(person.saved), since: textOf(start).content }]
    Object.assign(person, { isSaving: true, saved: lines })
    const op = {
      kind: 'save' as const,
      noteId: 'page',
      body: { ...textOf(lines), baseVersion: person.version },
    }
    const send = (sent: NoteOp) => call(() => server.save((sent as typeof op).body))
    const answer = await sendJoined(op, writtenOn, () => call(server.get), send)
    Object.assign(person, { isSaving: false, version: answer?.note.version ?? person.version })
  }

  for (let step = 0; step < 80 || people.some(isBehind); step++) {
    for (const person of people) {
      if (step < 80 && random() < 0.15) type(person)
      if (!person.isSaving && isBehind(person)) void save(person)
    }
    underWay.splice(Math.floor(random() * underWay.length), 1)[0]?.()
    await new Promise((resolve) => setTimeout(resolve))
  }
  return { typed, there: docPlainText(server.get().content).split(/\s+/) }
}

it('loses no word of two people who type at the same time over a slow line, and hardly ever has one twice', async () => {
  let doubled = 0
  for (let seed = 1; seed <= 6; seed++) {
    const { typed, there } = await writeTogether(seed)
    expect(new Set(there)).toEqual(new Set(typed))
    if (there.length > typed.length) doubled++
  }
  expect(doubled).toBeLessThanOrEqual(1)
})
