/*
 * Holds the state of the zone sheet and runs its saving and deleting. Both go through one writer,
 * which lets a single request run at a time, shows the success sentence and closes the sheet. Each
 * opening has its own number, by which a late answer can tell whether the sheet still belongs to
 * it. Changes to an existing zone are first compared with its freshly fetched state.
 */
import type { FilingZone, FilingZoneInput } from '@vandrel/shared/wire/folders'
import { ref, shallowRef } from 'vue'
import { errorMessage, isAbortError, isApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { useMadeOnce } from '@/design/states/useMadeOnce'
import { notingReplaced } from '@/design/states/useUnfinishedChanges'
import { changedChoice, changedFields, sendChanges } from '@/platform/changedFields'
import { rethrowUnless } from '@/platform/failures'
import { useFoldersStore } from '@/stores/folders'
import { toastError, useToast } from '@/stores/toasts'

const presetsOf = ({ presets }: Pick<FilingZone, 'presets'>) => Object.entries(presets)

/** Drives a `DropzoneEditSheet`: opens it for a zone, saves or deletes, and tells the user. */
export function useZoneEditor({ onChanged }: { onChanged?: () => void } = {}) {
  const folders = useFoldersStore()
  const open = ref(false)
  const zone = shallowRef<FilingZone | null>(null)
  const busy = ref(false)
  const error = ref<string | null>(null)
  // Counts openings; the zone's id would not do, as the same zone, or a new one, can be opened
  // twice in a row.
  let opening = 0
  let noteReplaced = notingReplaced()

  /** Null opens the sheet for a new zone. */
  function edit(edited: FilingZone | null) {
    opening += 1
    noteReplaced = notingReplaced()
    zone.value = edited
    error.value = null
    open.value = true
    void folders.loadTree()
  }

  /** `send` gives the sentence of success. A late answer leaves alone a sheet that was opened meanwhile. */
  async function write(send: () => Promise<string>) {
    if (busy.value) return
    const own = opening
    busy.value = true
    error.value = null
    try {
      useToast().success(await send())
      // The toast and onChanged follow every success, even when the sheet now shows something
      // else.
      if (own === opening) open.value = false
      onChanged?.()
    } catch (failure) {
      rethrowUnless(failure, isApiError)
      if (isAbortError(failure)) return
      // The error field is of use only in the sheet that sent the request; if that was closed or
      // reopened, a toast carries the message.
      if (own === opening && open.value) error.value = errorMessage(failure)
      else toastError(failure)
    } finally {
      busy.value = false
    }
  }

  // Works from three states: the zone as the sheet opened it, the input, and the zone as it is
  // now.
  async function update(known: FilingZone, input: FilingZoneInput) {
    const changes = changedFields(known, input)
    const now = await ablageApi.dropzones.get(known.id)
    const { rules, presets } = known
    // Rules and presets go in as they were known, so this comparison finds no difference in them;
    // they are combined with the current ones below.
    const tellReplaced = noteReplaced(known, changes, { ...now, rules, presets })
    if (changes.rules) changes.rules = changedChoice(rules, changes.rules, now.rules)
    // Presets are an object, so they become lists of key and value for the comparison and an
    // object again afterwards.
    if (changes.presets)
      changes.presets = Object.fromEntries(changedChoice(presetsOf(known), presetsOf(input), presetsOf(now)))
    const saved = await sendChanges(known, changes, (changed) => folders.updateZone(known.id, changed))
    // Told only after the save has succeeded; a failure above skips it.
    tellReplaced()
    return saved
  }

  // The last function writes to a zone already made, by its id, instead of making another.
  const createOnce = useMadeOnce(
    () => open.value,
    folders.createZone,
    (made: FilingZone, input) => folders.updateZone(made.id, input),
  )

  const save = (input: FilingZoneInput) =>
    write(async () => {
      const { name } = await (zone.value ? update(zone.value, input) : createOnce(input))
      return `Ablagezone „${name}“ gespeichert.`
    })

  const remove = ({ id, name }: FilingZone) =>
    write(async () => {
      await folders.removeZone(id)
      return `Ablagezone „${name}“ gelöscht. Die Dokumente bleiben.`
    })

  return { open, zone, busy, error, edit, save, remove }
}
