import type { AiQuota } from '@vandrel/shared/wire/aiPlan'
import { aiPlanApi } from '@/api/tables/aiPlanApi'
import { useAction } from '@/design/states/useAction'
import { joinOr } from '@/platform/usageFormat'
import { useToast } from '@/stores/toasts'

/** "Mehr Kontingent anfragen": sends the request, says who has it, and has the quota loaded again. */
export function useQuotaRequest(quota: () => AiQuota | null | undefined, reload: () => unknown) {
  return useAction(async () => {
    await aiPlanApi.requestMore()
    const admins = joinOr(quota()?.admins ?? [])
    useToast().success(admins ? `Deine Bitte ist bei ${admins}.` : 'Deine Bitte ist unterwegs.')
    await reload()
  })
}
