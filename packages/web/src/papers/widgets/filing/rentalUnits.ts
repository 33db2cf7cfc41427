import type { HvUnit } from '@vandrel/shared/wire/rental'
import { shallowRef, watch } from 'vue'
import { hasChangedSince } from '@/api/changes'
import { isApiError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { hvApi } from '@/api/tables/hvApi'
import { rethrowUnless } from '@/platform/failures'
import { useAppliedPacks } from '@/stores/account/appliedPacks'

const units = shallowRef<readonly HvUnit[]>([])
let askedAt: number | null = null

onSessionEnd(() => {
  units.value = []
  askedAt = null
})

async function load() {
  askedAt = Date.now()
  try {
    units.value = (await hvApi.units()).items
  } catch (error) {
    askedAt = null // they are only suggestions: the next card tries again
    rethrowUnless(error, isApiError)
  }
}

/** The rental units of a firm that manages property, loaded for all filing cards together. */
export function useRentalUnits() {
  watch(
    useAppliedPacks(),
    (packs) => {
      if (packs.includes('hausverwaltung') && (askedAt === null || hasChangedSince(askedAt))) void load()
    },
    { immediate: true },
  )
  return units
}

const normalised = (name: string) => name.trim().toLocaleLowerCase('de')

/** The units of the property that the document's project is named after, else all; "2" stands before "10". */
export function unitNames(
  all: readonly Pick<HvUnit, 'objekt' | 'einheit'>[],
  projectName?: string,
): string[] {
  const own = projectName ? all.filter(({ objekt }) => normalised(objekt) === normalised(projectName)) : []
  const names = new Set((own.length ? own : all).map(({ einheit }) => einheit))
  return [...names].sort((a, b) => a.localeCompare(b, 'de', { numeric: true }))
}
