/*
 * Checks `useAsyncLoad` with loaders whose answers are released by hand, so that overlapping runs,
 * late answers and aborts come in a fixed order. The recurring rule is that an overtaken run must
 * not touch `data`, while whoever awaits it still gets an end. Later cases send notices through
 * `noteChange`, `noteNews` and `noteRefusal` and count the loader's calls to see which of them
 * start another load. Such a notice is meant to come after a load has begun, hence the short real
 * waits before it.
 */
import { expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { noteChange, noteNews, noteRefusal } from '@/api/changes'
import { ApiError } from '@/api/errors'
import { useAsyncLoad } from './useAsyncLoad'

/** A loader whose calls are answered by hand, in any order. */
function byHand() {
  // Calls stand in the order in which they began, so `calls[1]` is the second run whichever is
  // answered first. The signal is only recorded: an abort settles nothing by itself, which lets a
  // test answer an aborted call.
  const calls: { signal: AbortSignal; answer: (data: string) => void; fail: (error: unknown) => void }[] = []
  const loader = (signal: AbortSignal) =>
    new Promise<string>((answer, fail) => calls.push({ signal, answer, fail }))
  return { calls, loader }
}

it('lets only the latest run count, whatever order the answers come in', async () => {
  const { calls, loader } = byHand()
  const { data, loading, reload } = useAsyncLoad(loader, { immediate: false })
  const first = reload()
  const second = reload()
  expect(calls[0]!.signal.aborted).toBe(true)

  calls[0]!.answer('alt')
  // A whole timer turn lets the pending promise steps run first, so the null below shows that
  // 'alt' was dropped and not merely late.
  await new Promise((later) => setTimeout(later))
  expect([data.value, loading.value]).toEqual([null, true])
  calls[1]!.answer('neu')
  // The overtaken caller is handed the answer of the latest run, not its own 'alt'.
  expect(await Promise.all([first, second])).toEqual(['neu', 'neu'])
  expect([data.value, loading.value]).toEqual(['neu', false])
})

it('gives whoever waits neither the answer for another record nor, once aborted, none for ever', async () => {
  const id = ref('a')
  const { calls, loader } = byHand()
  const { reload, abort } = useAsyncLoad(loader, { key: id })
  const former = [reload(), reload()]
  id.value = 'b'
  await nextTick()
  // Four calls are answered here: the load at the start, the two reloads, and the one for 'b'.
  // Both reloads give null, although a newer run has an answer, because that answer is for another
  // record.
  for (const { answer } of calls) answer('of b')
  expect(await Promise.all(former)).toEqual([null, null])

  const aborted = [reload(), reload()]
  abort()
  for (const { answer } of calls) answer('late')
  expect(await Promise.all(aborted)).toEqual([null, null])
})

it('tells a failure, but not that a request was aborted', async () => {
  const { calls, loader } = byHand()
  const { error, loading, reload } = useAsyncLoad(loader, { immediate: false })
  const aborted = reload()
  // This failure reaches the current run, yet its code 'aborted' keeps it out of `error`; loading
  // ends all the same.
  calls[0]!.fail(new ApiError(0, 'aborted', 'Abgebrochen.'))
  await aborted
  expect([error.value, loading.value]).toEqual([null, false])

  const failed = reload()
  const failure = new ApiError(500, 'http_500', 'Kaputt.')
  calls[1]!.fail(failure)
  expect(await failed).toBeNull()
  expect(error.value).toBe(failure)
})

it('shows nothing of the former item when asked to, and stops with its scope', async () => {
  const { calls, loader } = byHand()
  const scope = effectScope()
  const { data, loading, reload } = scope.run(() => useAsyncLoad(loader, { keepStale: false }))!
  expect(loading.value).toBe(true)
  calls[0]!.answer('eins')
  await vi.waitFor(() => expect(data.value).toBe('eins'))

  const late = reload()
  // With `keepStale: false` the former data goes as soon as the reload begins, before any answer.
  expect(data.value).toBeNull()
  scope.stop()
  expect(calls[1]!.signal.aborted).toBe(true)
  calls[1]!.answer('zwei')
  expect(await late).toBeNull()
  expect([data.value, loading.value]).toEqual([null, false])
})

it('empties its data when the key changes, and takes no answer for the former key', async () => {
  const id = ref('a')
  const answers: ((text: string) => void)[] = []
  const { data, reload } = useAsyncLoad(() => new Promise<string>((answer) => answers.push(answer)), {
    key: id,
  })
  answers[0]!('of a')
  await vi.waitFor(() => expect(data.value).toBe('of a'))
  const late = reload()

  id.value = 'b'
  // By now the new key has begun a load of its own, `answers[2]`. `answers[1]` still belongs to
  // 'a' and must leave `data` null.
  await nextTick()
  answers[1]!('of a, late')
  await late
  expect(data.value).toBeNull()
  answers[2]!('of b')
  await vi.waitFor(() => expect(data.value).toBe('of b'))
})

it('loads anew, without a sign of it, when a write is refused since somebody else was faster', async () => {
  const { calls, loader } = byHand()
  const { data, loading, error } = effectScope().run(() => useAsyncLoad(loader, { keepStale: false }))!
  calls[0]!.answer('offen')
  await vi.waitFor(() => expect(data.value).toBe('offen'))
  await new Promise((later) => setTimeout(later, 5)) // the refusal comes after the load

  noteRefusal('/api/requests/1/decide', 409)
  await vi.waitFor(() => expect(calls).toHaveLength(2))
  // A `reload` would empty `data` here, because of `keepStale: false`. The load after a refusal
  // leaves both values alone, and its failure below isn't told either.
  expect([data.value, loading.value]).toEqual(['offen', false])
  calls[1]!.fail(new ApiError(0, 'network', 'Keine Verbindung.'))
  await Promise.resolve()
  expect([data.value, error.value]).toEqual(['offen', null])

  noteRefusal('/api/requests/2/decide', 409)
  await vi.waitFor(() => expect(calls).toHaveLength(3))
  calls[2]!.answer('entschieden')
  await vi.waitFor(() => expect(data.value).toBe('entschieden'))
})

it('asks anew when somebody else was faster while the answer was on its way', async () => {
  const { calls, loader } = byHand()
  const { data, loading } = effectScope().run(() => useAsyncLoad(loader))!
  await new Promise((later) => setTimeout(later, 5))
  noteRefusal('/api/requests/3/decide', 409)
  await vi.waitFor(() => expect(calls).toHaveLength(2))
  // Nothing is on the screen yet, so the second call goes on under the sign of loading that the
  // first one began.
  expect(loading.value).toBe(true)
  calls[0]!.answer('offen')
  calls[1]!.answer('entschieden')
  await vi.waitFor(() => expect(data.value).toBe('entschieden'))
})

it('lets no answer undo on the screen what was written while it was on its way', async () => {
  const { calls, loader } = byHand()
  const { data, refresh } = effectScope().run(() => useAsyncLoad(loader))!
  calls[0]!.answer('offen')
  await vi.waitFor(() => expect(data.value).toBe('offen'))
  void refresh()
  await new Promise((later) => setTimeout(later, 5))
  // The write falls between the start of the refresh and its answer, so that answer may be older
  // than the write. It is dropped, and a third call asks again.
  noteChange('/api/requests/3/decide')
  data.value = 'entschieden'
  calls[1]!.answer('offen')
  await vi.waitFor(() => expect(calls).toHaveLength(3))
  expect(data.value).toBe('entschieden')
  calls[2]!.answer('abgelegt')
  await vi.waitFor(() => expect(data.value).toBe('abgelegt'))
})

it('loads by itself what was opened on a dead line, once there is news, but asks no second time for a refusal', async () => {
  const dead = byHand()
  const refused = byHand()
  const { data, error } = effectScope().run(() => {
    useAsyncLoad(refused.loader)
    return useAsyncLoad(dead.loader)
  })!
  dead.calls[0]!.fail(new ApiError(0, 'network', 'Keine Verbindung.'))
  refused.calls[0]!.fail(new ApiError(403, 'forbidden', 'Nicht für Dich.'))
  await new Promise((later) => setTimeout(later, 5))
  noteNews()
  await vi.waitFor(() => expect(dead.calls).toHaveLength(2))
  dead.calls[1]!.answer('da')
  await vi.waitFor(() => expect([data.value, error.value]).toEqual(['da', null]))
  // Counted last, when the news has visibly been acted on by the other loader, so that a second
  // call would have shown by now.
  expect(refused.calls).toHaveLength(1)
})

it('refreshes what is shown without a sign of it, also on a dead line', async () => {
  const { calls, loader } = byHand()
  const { data, loading, error, reload, refresh } = useAsyncLoad(loader)
  const dead = new ApiError(0, 'network', 'Keine Verbindung.')
  calls[0]!.answer('alt')
  await vi.waitFor(() => expect(data.value).toBe('alt'))
  // In the first round no error stands, and the failed refresh leaves it so. The reload at the end
  // of that round sets `dead`, so the second round checks that a refresh neither clears a told
  // error nor shows loading.
  for (const told of [null, dead]) {
    const unanswered = refresh()
    expect([loading.value, error.value]).toEqual([false, told])
    calls.at(-1)!.fail(dead)
    await unanswered
    expect([data.value, error.value]).toEqual(['alt', told])

    void reload()
    const instead = refresh() // it must not hide how the user's own one ends
    calls.at(-1)!.fail(dead)
    await instead
    expect([loading.value, error.value]).toEqual([false, dead])
  }
})

it('shows nothing more to whoever may no longer see it', async () => {
  const { calls, loader } = byHand()
  const { data, error, refresh } = useAsyncLoad(loader)
  calls[0]!.answer('Kontostand')
  await vi.waitFor(() => expect(data.value).toBe('Kontostand'))
  // The status 403 alone does not empty the screen, the code decides: 'http_403' keeps
  // 'Kontostand', 'forbidden' takes it away. The error is told both times, unlike that of a dead
  // line.
  for (const [code, shown] of [
    ['http_403', 'Kontostand'], // of a proxy
    ['forbidden', null],
  ] as const) {
    const refused = refresh()
    calls.at(-1)!.fail(new ApiError(403, code, 'Dafür fehlt Dir die Berechtigung.'))
    await refused
    expect([data.value, error.value]).toMatchObject([shown, { code }])
  }
})
