import type { FirmMember } from '@vandrel/shared/wire/people'
import { computed } from 'vue'
import { membersApi } from '@/api/tables/membersApi'
import type { SelectOption } from '@/design/selects/selectOption'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'

interface MemberOptionRules {
  includeGuests?: boolean
  /** Follows the name of the signed-in member. */
  selfSuffix?: string
  /** The label of a first option that stands for nobody. */
  none?: string
}

export function memberOptions(
  members: readonly FirmMember[],
  { includeGuests, selfSuffix = ' (Du)', none }: MemberOptionRules = {},
): SelectOption<string>[] {
  const options = members
    .filter(({ role }) => includeGuests || role !== 'guest')
    .map(({ userId, name, isMe }) => ({ value: userId, label: isMe ? name + selfSuffix : name }))
  return none === undefined ? options : [{ value: '', label: none }, ...options]
}

/** The firm's people for a sheet's selects; none while they load, or when they couldn't be had. */
export function useMembers() {
  const { data, reload } = useAsyncLoad(membersApi.members, { immediate: false, keepStale: false })
  const members = computed(() => data.value?.items ?? [])
  return {
    members,
    myId: computed(() => members.value.find(({ isMe }) => isMe)?.userId),
    loadMembers: reload,
  }
}
