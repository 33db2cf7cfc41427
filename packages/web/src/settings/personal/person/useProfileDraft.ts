import { computed, ref, watch } from 'vue'
import { profileChanges, profileDraft, type ProfileDraft } from './profileDraft'
import { useSettingsPersonStore } from './settingsPerson'

/** The form's copy of the profile. What the user has edited stays; the rest follows every load. */
export function useProfileDraft() {
  const person = useSettingsPersonStore()
  const draft = ref<ProfileDraft | null>(null)

  const changes = computed(() => (person.data && draft.value ? profileChanges(person.data, draft.value) : {}))
  const isDirty = computed(() => Object.keys(changes.value).length > 0)

  watch(
    () => person.data,
    (now, before) => {
      const edits = before && draft.value ? profileChanges(before, draft.value) : {}
      draft.value = now && { ...profileDraft(now), ...edits }
    },
    { immediate: true, flush: 'sync' },
  )

  function discard() {
    draft.value = person.data && profileDraft(person.data)
  }

  async function save() {
    if (!draft.value || !isDirty.value) return
    const sent = profileDraft(draft.value)
    const saved = await person.update(changes.value)
    // What was edited while the server answered is the next change.
    draft.value = { ...profileDraft(saved), ...profileChanges(sent, draft.value) }
  }

  return { draft, isDirty, discard, save }
}
