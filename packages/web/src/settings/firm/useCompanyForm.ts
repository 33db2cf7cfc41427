import {
  companyPatch,
  companyToForm,
  federalStatesOf,
  validateCompany,
  type CompanyErrors,
  type CompanyForm,
} from '@vandrel/shared'
import type { CompanyRecord } from '@vandrel/shared/wire/company'
import { computed, ref, shallowRef, watch } from 'vue'
import { tellOvertaken } from '@/design/states/useUnfinishedChanges'
import { useUnfinished } from '@/offline/useUnfinished'
import { useCompanyStore } from '@/stores/account/company'

const EMPTY_FORM: CompanyForm = {
  street: '',
  zip: '',
  city: '',
  phone: '',
  managingDirector: '',
  vatId: '',
  taxNumber: '',
  iban: '',
  state: '',
  smallBusiness: false,
}

/** The form of the company data. It shows errors only after the first try to save, and then follows the typing. */
export function useCompanyForm() {
  const company = useCompanyStore()
  const form = ref<CompanyForm>({ ...EMPTY_FORM })
  const errors = ref<CompanyErrors>({})
  let wasTried = false
  /** What the record said when it was last laid into the form; null before. */
  const filled = shallowRef<CompanyForm | null>(null)

  const states = computed(() => federalStatesOf(company.data))
  const patch = computed(() => (company.data ? companyPatch(company.data, form.value) : {}))
  const isDirty = computed(() => Object.keys(patch.value).length > 0)

  const typed = () =>
    Object.entries(form.value).filter(
      ([key, value]) => filled.value && value !== filled.value[key as keyof CompanyForm],
    )

  function fill(record: CompanyRecord | null) {
    filled.value = record ? companyToForm(record) : { ...EMPTY_FORM }
    form.value = { ...filled.value }
    errors.value = {}
    wasTried = false
  }

  /** Takes over a fresh record, and keeps what was typed meanwhile. */
  function refresh(record: CompanyRecord) {
    const kept = Object.fromEntries(typed())
    filled.value = companyToForm(record)
    form.value = { ...filled.value, ...kept }
  }

  // Phones close the page while its user looks up the IBAN in the app of the bank.
  useUnfinished<Partial<CompanyForm> & { before?: CompanyForm | null }>({
    place: () => filled.value && 'firmendaten',
    entered: () => (typed().length > 0 ? { ...Object.fromEntries(typed()), before: filled.value } : null),
    restore({ before, ...left }) {
      if (before) tellOvertaken(before, left, form.value) // older drafts don't tell
      form.value = { ...form.value, ...left }
    },
  })

  function check() {
    wasTried = true
    errors.value = validateCompany(form.value, states.value)
    return Object.keys(errors.value).length === 0
  }

  watch(form, () => wasTried && check(), { deep: true })

  return { form, errors, states, patch, isDirty, fill, refresh, check }
}
