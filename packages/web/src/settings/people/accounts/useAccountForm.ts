/*
 * Runs the form that creates an account, from the first typed letter to the start code in the
 * answer. Typing a name sets a locally built login name at once and, after a pause, asks the
 * server for a better one; a login name typed by hand ends both. Creating checks the form, sends
 * it and either hands the new person to onCreated or shows that the login name is taken. Opening
 * or closing the sheet resets all of it.
 */
import { isRecord } from '@vandrel/shared'
import type { AdminPerson, NewStartCode } from '@vandrel/shared/wire/accounts'
import type { UserRole } from '@vandrel/shared/wire/session'
import { computed, onScopeDispose, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import { accountsApi } from '@/api/tables/accountsApi'
import { isApiError } from '@/api/errors'
import { useAction } from '@/design/states/useAction'
import { useMadeOnce } from '@/design/states/useMadeOnce'
import { isLoginName, loginNameFromName } from '@/entry/loginNames'
import { debounce } from '@/platform/debounce'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { useAuthStore } from '@/stores/auth'

const SUGGEST_AFTER_MS = 300
const LOGIN_NAME_RULE =
  '3–40 Zeichen in 2 oder 3 Teilen mit Punkt, z. B. kessler.emma.roth – Kleinbuchstaben, Ziffern oder Bindestrich, vorne ein Buchstabe.'

const emptyForm = () => ({
  name: '',
  loginName: '',
  role: 'member' as UserRole,
  accessUntil: null as string | null,
})

/** An account with a login name that follows the person's name until somebody types another. */
export function useAccountForm(open: Ref<boolean>, onCreated: (person: AdminPerson) => void) {
  const auth = useAuthStore()
  const form = reactive(emptyForm())
  const isSubmitted = ref(false)
  const isLoginTyped = ref(false)
  const refusal = ref('')
  /** Holds the start code, which exists nowhere else: it goes with the sheet. */
  const result = shallowRef<NewStartCode | null>(null)
  const suggestions = latest()

  const nameError = computed(() =>
    isSubmitted.value && form.name.trim().length < 2 ? 'Bitte gib den Namen an.' : undefined,
  )
  const wantedLogin = computed(() => form.loginName.trim().toLowerCase())
  // A refusal from the server comes first, since a well-formed name can still be taken. The rule
  // itself is shown only after typing a login name or trying to submit.
  const loginError = computed(() => {
    if (refusal.value) return refusal.value
    const isChecked = isSubmitted.value || isLoginTyped.value
    return isChecked && !isLoginName(wantedLogin.value) ? LOGIN_NAME_RULE : undefined
  })

  const askServer = debounce(async (name: string) => {
    const run = suggestions.start()
    // A failed request is no error for the user: the locally built name simply stays.
    const answer = await accountsApi.suggestLoginName(name, run.signal).catch(ignoring(isApiError))
    // While the answer was on its way, the person's name may have changed or a login name may have
    // been typed; either makes it worthless.
    if (answer && run.isCurrent() && !isLoginTyped.value && form.name.trim() === name) {
      form.loginName = answer.loginName
    }
  }, SUGGEST_AFTER_MS)

  // Stops both stages: the call still waiting for its pause and the request already sent.
  function dropSuggestion() {
    askServer.cancel()
    suggestions.cancel()
  }
  onScopeDispose(dropSuggestion)

  function setName(name: string) {
    form.name = name
    if (isLoginTyped.value) return
    dropSuggestion()
    const person = name.trim()
    const isLongEnough = person.length >= 2
    form.loginName = isLongEnough ? loginNameFromName(auth.tenant?.slug ?? '', person) : ''
    if (isLongEnough) askServer(person)
  }

  // The refusal spoke of the former login name, so it goes as soon as that changes.
  function setLoginName(loginName: string) {
    form.loginName = loginName
    isLoginTyped.value = true
    refusal.value = ''
    dropSuggestion()
  }

  // Sync, so the start code is gone at the moment the sheet opens or closes and not at Vue's next
  // flush.
  watch(
    open,
    () => {
      dropSuggestion()
      Object.assign(form, emptyForm())
      isSubmitted.value = isLoginTyped.value = false
      refusal.value = ''
      result.value = null
    },
    { flush: 'sync' },
  )

  const createOnce = useMadeOnce(() => open.value, accountsApi.createAccount)
  const { busy, run: create } = useAction(async () => {
    isSubmitted.value = true
    // Must come before the check: loginError returns an old refusal first, which would block each
    // further try.
    refusal.value = ''
    if (nameError.value || loginError.value) return
    // A late suggestion must not change the login name after it was sent.
    dropSuggestion()
    const { role, accessUntil } = form
    try {
      result.value = await createOnce({
        name: form.name.trim(),
        loginName: wantedLogin.value,
        role,
        ...(accessUntil && { accessUntil }),
      })
    } catch (failure) {
      // Other failures are passed on to useAction; only a taken login name is answered within the
      // form.
      if (!isApiError(failure) || failure.code !== 'login_name_taken') throw failure
      const suggestion = isRecord(failure.details) ? failure.details.suggestion : undefined
      if (typeof suggestion === 'string') setLoginName(suggestion)
      // Set after setLoginName, which clears the refusal. The suggestion then stands in the field
      // with the reason beside it.
      refusal.value = failure.message
      return
    }
    onCreated(result.value.person)
  })

  return { form, nameError, loginError, setName, setLoginName, busy, create, result }
}
