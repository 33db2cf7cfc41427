/*
 * Plays two visits to the same form: the first changes a field and leaves a draft behind, the
 * second opens the form on a newer record and waits for the draft to come back. The drafts need an
 * IndexedDB, which this import puts in place for the test run. Both visits sign in as the same
 * user and tenant, and each begins a new session, so that only what was stored can return.
 */
import 'fake-indexeddb/auto'
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { useToast } from '@/stores/toasts'
import { useUnfinishedChanges, useUnfinishedEntries } from './useUnfinishedChanges'

afterEach(() => setSessionOwner(null))

/** What a page held in memory ends with the session, as it does with the page. */
function openPage() {
  beginNextSession()
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
}

const JUNE = { tenant: 'Wolf', from: '2026-05-01', to: '2026-06-30' }

it.each([
  [
    'leaves what a colleague has changed since',
    { ...JUNE, tenant: 'Stern' },
    ['Deine letzte Änderung hier ist noch nicht gespeichert.'],
  ],
  [
    'tells what a colleague has entered in the same place',
    { ...JUNE, from: '2026-04-01' },
    ['Inzwischen steht hier „01.04.2026“. Soll Dein Wert gelten, speichere bitte.'],
  ],
  [
    'writes a time as people do',
    { ...JUNE, from: '2026-04-01T09:00' },
    ['Inzwischen steht hier „01.04.2026, 09:00“. Soll Dein Wert gelten, speichere bitte.'],
  ],
  ['is silent when it was saved itself', { ...JUNE, to: '2026-07-31' }, []],
])('brings back what was changed in a record, and %s', async (_, now, told) => {
  function edit(record: typeof JUNE) {
    openPage()
    const form = ref({ ...record })
    // The composable sets up watchers outside a component, so they need a scope that can be
    // stopped.
    const scope = effectScope()
    scope.run(() => useUnfinishedChanges(() => 'contract', form, ['from', 'to']))
    return { form, close: () => scope.stop() }
  }
  // Only `to` is changed, but `from` is grouped with it and is kept too. That is why JUNE's `from`
  // comes back below even where the record now says 2026-04-01.
  edit(JUNE).form.value.to = '2026-07-31'
  await nextTick()
  const { form, close } = edit(now)
  await vi.waitUntil(() => form.value.to === '2026-07-31')
  // In the silent case `to` is right from the start, so without this pause the check for no toast
  // could pass before the draft is restored.
  await new Promise((done) => setTimeout(done, 100)) // where it was saved, there is nothing to wait for
  expect(form.value).toEqual({ tenant: now.tenant, from: JUNE.from, to: '2026-07-31' })
  expect(useToast().toasts.map(({ text }) => text)).toEqual(told)
  close()
})

it("doesn't take tomorrow's suggestion in a new form for a colleague's entry", async () => {
  function begin(day: string) {
    openPage()
    const form = ref({ start: day })
    const scope = effectScope()
    scope.run(() => useUnfinishedEntries(() => 'absence', form))
    return { form, close: () => scope.stop() }
  }
  const told = useToast().toasts.length
  begin('2026-12-28').form.value.start = '2027-01-11'
  await nextTick()
  // The suggestion moved from the 28th to the 29th. `useUnfinishedChanges` would report that as
  // somebody's entry; `useUnfinishedEntries` hands over no callback for telling.
  const { form, close } = begin('2026-12-29')
  await vi.waitUntil(() => form.value.start === '2027-01-11')
  expect(useToast().toasts).toHaveLength(told)
  close()
})
