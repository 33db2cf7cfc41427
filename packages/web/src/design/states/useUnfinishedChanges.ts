import { formatIsoDate, parseIsoDay } from '@vandrel/shared'
import { watch, type Ref } from 'vue'
import { plain } from '@/offline/keptDrafts'
import { useUnfinished } from '@/offline/useUnfinished'
import { changedFields, isSameValue } from '@/platform/changedFields'
import { formatDateTime } from '@/platform/time'
import { useToast } from '@/stores/toasts'

const READING_MS = 12_000
/** Ids, pictures and the names of choices say nothing to people. */
const UNREADABLE = /^data:|^[a-z_-]*$|^[\da-f-]{36}$|^[\w=+/-]{60,}$/

/** What a colleague has saved meanwhile where the user's `changes` go. What he `tried` himself may stand there, too. */
function overtaken(opened: object, changes: object, now: object, tried: object[] = []) {
  const own = [changes, ...tried].map((values) => new Map<string, unknown>(Object.entries(values)))
  return Object.entries(changedFields(opened, now))
    .filter(([name]) => name in changes)
    .filter(([name, value]) => !own.some((values) => isSameValue(values.get(name), value)))
}

function readable(text: string) {
  if (parseIsoDay(text)) return formatIsoDate(text)
  return /^\d{4}-\d\d-\d\dT/.test(text) ? formatDateTime(text) : text
}

function tell(verb: string, theirs: [string, unknown][], request = '') {
  if (theirs.length === 0) return
  const texts = theirs
    .map(([, value]) => value)
    .filter((value) => typeof value === 'string')
    .filter((text) => !UNREADABLE.test(text))
    .map((text) => `„${readable(text)}“`)
  const happened =
    texts.length > 0
      ? `Inzwischen ${verb} hier ${[...new Set(texts)].join(', ')}.`
      : 'Jemand hat diese Angaben inzwischen auch geändert.'
  useToast().info(happened + request, { duration: READING_MS })
}

/**
 * What comes back into a form looks like what is saved, and may replace what a colleague has entered there meanwhile: the
 * writer is told what that is.
 */
export function tellOvertaken(opened: object, changes: object, now: object) {
  const theirs = overtaken(opened, changes, now)
  const isUnsaved = Object.keys(changedFields(now, changes)).length > 0
  if (theirs.length > 0) tell('steht', theirs, ' Soll Dein Wert gelten, speichere bitte.')
  else if (isUnsaved) useToast().info('Deine letzte Änderung hier ist noch nicht gespeichert.')
}

/**
 * The same for a form that stood open while a colleague saved; to be begun with the form. Each save first notes what it
 * replaces in the record as it is `now`, and tells it once it has worked: an answer may get lost in between.
 */
export function notingReplaced() {
  const tried: object[] = []
  const theirs = new Map<string, unknown>()
  return (opened: object, changes: object, now: object) => {
    overtaken(opened, changes, now, tried).forEach(([name, value]) => theirs.set(name, value))
    tried.push(changes)
    return () => {
      tell('stand', [...theirs])
      theirs.clear()
    }
  }
}

type Groups<Form> = readonly (readonly (keyof Form & string)[])[]

function keepChanges<Form extends object>(
  place: () => string | null,
  form: Ref<Form>,
  together: Groups<Form>,
  onReturn?: typeof tellOvertaken,
) {
  let opened: object = {}
  const begin = () => void (opened = plain(form.value))
  watch(place, begin, { immediate: true })
  useUnfinished<{ before?: object }>({
    place,
    entered() {
      const changes = changedFields(opened, form.value, ...together)
      return Object.keys(changes).length > 0 ? { ...changes, before: opened } : null
    },
    restore({ before, ...changes }) {
      if (before) onReturn?.(before, changes, form.value) // older drafts don't tell
      form.value = { ...form.value, ...changes }
    },
  })
  return begin
}

/**
 * Keeps what was changed in a form since it was opened, until it is saved or given up, also when the page is closed. The
 * other fields come back as they are by then: a colleague may have changed them. To be called after what fills the form
 * in; for `together` see `changedFields`. Gives what is to be called when the form was filled in anew.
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
