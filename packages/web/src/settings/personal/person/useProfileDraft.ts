import { computed } from 'vue'
import { profileApi } from '@/api/tables/profileApi'
import { useRecordForm } from '@/design/states/useRecordForm'
import { sendChanges } from '@/platform/changedFields'
import { profileChanges, profileDraft } from './profileDraft'
import { useSettingsPersonStore } from './settingsPerson'

/** The form's copy of the profile. What the user has edited stays; the rest follows every load. */
export function useProfileDraft() {
  const person = useSettingsPersonStore()
  const draft = useRecordForm(
    () => person.data,
    (profile) => profile && profileDraft(profile),
  )

  const changes = computed(() => (person.data && draft.value ? profileChanges(person.data, draft.value) : {}))
  const isDirty = computed(() => Object.keys(changes.value).length > 0)

  function discard() {
    draft.value = person.data && profileDraft(person.data)
  }

  async function save() {
    if (!draft.value || !isDirty.value) return
    const now = await profileApi.get()
    person.data = now // what was chosen on another device meanwhile joins the draft
    const sent = profileDraft(draft.value)
    const saved = await sendChanges(now, changes.value, person.update)
    // What was edited while the server answered is the next change.
    draft.value = { ...profileDraft(saved), ...profileChanges(sent, draft.value) }
  }

  return { draft, isDirty, discard, save }
}
