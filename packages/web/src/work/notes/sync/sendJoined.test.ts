/*
 * Tests sendJoined with a random play of two people on one page, and with one fixed case. In the
 * play both type into their own lines and save through sendJoined to a server in memory, while
 * each request and each answer rests in a shared list until a random number picks it. The words
 * expected in the end are tallied during typing and then looked up on the page. Randomness comes
 * from the seed and times from version numbers, so a failing seed can be replayed.
 */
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
  let page = { ...textOf(lines), version: 1, updatedAt: new Date(0).toISOString() }
  const overwritten: { text: typeof page; createdAt: string }[] = []
  const list = () =>
    overwritten.map(({ createdAt }, at) => ({ id: String(at), reason: 'conflict', createdAt }))
  return {
    get: () => page as FullNote,
    list,
    version: (id: string) => overwritten[Number(id)]!.text,
    save({ baseVersion, ...text }: NoteSave) {
      // A save based on 1 that meets version 3 puts that text among the overwritten ones, and the
      // page becomes version 4.
      const conflict = baseVersion < page.version
      const updatedAt = new Date(page.version).toISOString()
      if (conflict) overwritten.push({ text: page, createdAt: updatedAt })
      page = { ...text, version: page.version + 1, updatedAt }
      return { note: page, conflict }
    },
  }
}

afterEach(() => vi.restoreAllMocks())

/** Gives the words that two people have typed at the same time, less those they corrected, and those that stand on the page in the end. */
async function writeTogether(seed: number) {
  const random = randomFrom(seed)
  const start = ['Anfang', 'Ende']
  const server = pageServer(start)
  const underWay: (() => void)[] = []
  /** Arrives when it is its turn, and so does the answer. */
  async function call<T>(work: () => T) {
    // Waiting on both sides of the work lets other saves land in between, so an answer can be
    // outdated when it arrives.
    await new Promise<void>((resolve) => underWay.push(resolve))
    const answer = work()
    await new Promise<void>((resolve) => underWay.push(resolve))
    return answer
  }
  vi.spyOn(notesApi, 'versions').mockImplementation(() => call(server.list) as never)
  vi.spyOn(notesApi, 'version').mockImplementation((_, id) => call(() => server.version(id)) as never)

  const typed = [...start]
  let count = 0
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
    const word = `${name}${++count}.`
    typed.push(word)
    const last = lines.findLastIndex((line) => line.startsWith(name))
    const former = lines[last]?.split(' ').at(-1)
    if (former && random() < 0.3) {
      // The new word takes the place of the corrected one, which is then no longer expected:
      // Anfang, Ende, a1., a2. becomes Anfang, Ende, a2.
      typed.splice(typed.indexOf(former), 1, typed.pop()!)
      lines[last] = lines[last]!.replace(former, word)
      return
    }
    if (last < 0 || random() < 0.3) lines.splice(Math.ceil(random() * lines.length), 0, word)
    else lines[last] += ` ${word}`
  }

  async function save(person: Person) {
    // Both are taken before the next line changes what counts as saved, and the lines are copied,
    // since typing goes on during the save.
    const [lines, writtenOn] = [[...person.lines], { ...textOf(person.saved), since: textOf(start).content }]
    Object.assign(person, { isSaving: true, saved: lines })
    const op = {
      kind: 'save' as const,
      noteId: `${seed} ${person.name}`, // each has a device
      body: { ...textOf(lines), baseVersion: person.version },
    }
    const send = (sent: NoteOp) => call(() => server.save((sent as typeof op).body))
    const answer = await sendJoined(op, writtenOn, () => call(server.get), send)
    // The lines stay as typed, without the colleague's words, so each later save depends on
    // sendJoined to keep those.
    Object.assign(person, { isSaving: false, version: answer?.note.version ?? person.version })
  }

  // After 80 steps nobody types any more, but the loop runs on until the last texts are saved and
  // answered.
  for (let step = 0; step < 80 || people.some(isBehind); step++) {
    for (const person of people) {
      if (step < 80 && random() < 0.15) type(person)
      if (!person.isSaving && isBehind(person)) void save(person)
    }
    // With three under way, 0.5 lets the second go first, so calls overtake each other.
    underWay.splice(Math.floor(random() * underWay.length), 1)[0]?.()
    // Gives the released call time to queue its next wait before another is picked.
    await new Promise((resolve) => setTimeout(resolve))
  }
  return { typed, there: docPlainText(server.get().content).split(/\s+/) }
}

it('loses no word of two people who type and correct at the same time over a slow line, and seldom has one twice', async () => {
  let doubled = 0
  for (let seed = 1; seed <= 20; seed++) {
    const { typed, there } = await writeTogether(seed)
    expect(typed.filter((word) => !there.includes(word))).toEqual([])
    // A corrected word that is still on the page counts here too, not only one that stands there
    // twice.
    if (there.length > typed.length) doubled++
  }
  expect(doubled).toBeLessThanOrEqual(10)
})

it('takes a line in its former words for no other one when a colleague has saved without having seen the new ones', async () => {
  const shown = ['Anfang', 'Leim']
  const send = vi.fn(async (_: NoteOp) => ({ note: { version: 2 }, conflict: false }))
  const save = (lines: string[], before: string[], there: string[], version: number) =>
    sendJoined(
      { kind: 'save', noteId: 'corrected', body: { ...textOf(lines), baseVersion: 1 } },
      { ...textOf(before), since: textOf(shown).content },
      async () => ({ ...textOf(there), version }) as FullNote,
      send,
    )
  await save(['Anfang', 'Lack'], shown, shown, 1)
  // The colleague's version 3 still has Leim, which this person has already turned into Lack. Leim
  // must not come back beside it, while Dübel, which is new, has to stay.
  await save(['Anfang', 'Lack', 'Pinsel'], ['Anfang', 'Lack'], ['Anfang', 'Leim', 'Dübel'], 3)
  const { body } = send.mock.lastCall![0] as NoteOp & { kind: 'save' }
  expect(docPlainText(body.content).split(/\s+/)).toEqual(['Anfang', 'Lack', 'Pinsel', 'Dübel'])
})
