import { formatIsoDate } from '@vandrel/shared'
import { watch, type Ref } from 'vue'
import { isIsoDate } from '@/design/dates/isoDates'
import { plain } from '@/offline/keptDrafts'
import { useUnfinished } from '@/offline/useUnfinished'
import { changedFields, isSameValue } from '@/platform/changedFields'
import { useToast } from '@/stores/toasts'

const READING_MS = 12_000
/** Ids and the names of choices say nothing to people. */
const UNREADABLE = /^[a-z]*$|^[\da-f-]{36}$/

/** What comes back into a form may replace what a colleague has saved there meanwhile: the writer is told what that is. */
export function tellOvertaken(opened: object, changes: object, now: object) {
  const mine = new Map<string, unknown>(Object.entries(changes))
  const theirs = Object.entries(changedFields(opened, now))
    .filter(([name, value]) => mine.has(name) && !isSameValue(mine.get(name), value))
    .map(([, value]) => value)
  if (theirs.length === 0) return
  const texts = theirs
    .filter((value) => typeof value === 'string')
    .filter((text) => !UNREADABLE.test(text))
    .map((text) => `„${isIsoDate(text) ? formatIsoDate(text) : text}“`)
  const happened =
    texts.length > 0
      ? `Inzwischen steht hier ${texts.join(', ')}.`
      : 'Jemand hat diese Angaben inzwischen auch geändert.'
  useToast().info(`${happened} Soll Dein Wert gelten, speichere bitte.`, { duration: READING_MS })
}

type Groups<Form> = readonly (readonly (keyof Form & string)[])[]

function keepChanges<Form extends object>(
  place: () => string | null,
  form: Ref<Form>,
  together: Groups<Form>,
  onReturn?: typeof tellOvertaken,
) {
  let opened: object = {}
  watch(place, () => (opened = plain(form.value)), { immediate: true })
  useUnfinished<{ before?: object }>({
    place,
    entered() {
      const changes = changedFields(opened, form.value, ...together)
      return Object.keys(changes).length > 0 ? { ...changes, before: opened } : null
    },
    restore({ before = {}, ...changes }) {
      onReturn?.(before, changes, form.value)
      form.value = { ...form.value, ...changes }
    },
  })
}

/**
 * Keeps what was changed in a form since it was opened, until it is saved or given up, also when the page is closed. The
 * other fields come back as they are by then: a colleague may have changed them. To be called after what fills the form
 * in; for `together` see `changedFields`.
 */
export const useUnfinishedChanges = <Form extends object>(
  place: () => string | null,
  form: Ref<Form>,
  ...together: Groups<Form>
) => keepChanges(place, form, together, tellOvertaken)

/** The same for a form of something new, which nobody else can change: it only begins with another day tomorrow. */
export const useUnfinishedEntries = <Form extends object>(
  place: () => string | null,
  form: Ref<Form>,
  ...together: Groups<Form>
) => keepChanges(place, form, together)
