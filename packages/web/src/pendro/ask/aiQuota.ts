/*
 * Puts an AI quota into the words and states that the chat shows. `quotaMeterState` walks from the
 * hardest case to the mildest and returns at the first match, and `offersMoreQuota` builds on its
 * result, so there is no offer without a meter. The choice of a model tier and the text of
 * remaining requests read the quota on their own.
 */
import { aiEurToRequests } from '@vandrel/shared'
import type { AiQuota, ComplexBlockReason, TierOffer } from '@vandrel/shared/wire/aiPlan'
import { formatCount, formatLongDate } from '@/platform/usageFormat'

export interface QuotaMeterState {
  /** May pass 100. */
  percent: number
  tone: 'rose' | 'yellow'
  blocked: boolean
  text: string
}

export const BLOCK_REASON_HINTS: Readonly<Record<ComplexBlockReason, string>> = {
  person: 'Dein Kontingent ist aufgebraucht',
  limit: 'Guthaben der Firma aufgebraucht',
  provider: 'Gerade nicht erreichbar',
}

function withResetDay(sentence: string, quota: AiQuota) {
  const day = formatLongDate(quota.resetsAt)
  return day ? `${sentence} Neu am ${day}.` : sentence
}

/** What the chat's meter shows; null while there is nothing to warn of. */
export function quotaMeterState(quota: AiQuota | null | undefined): QuotaMeterState | null {
  if (!quota) return null
  const { person, company, message, warnPercent } = quota

  // The order of these checks is the rule: if the person is blocked while the firm is at 90
  // percent with a warning, the block is shown and the warning isn't.
  if (quota.blockedBy) {
    const text = message || withResetDay('Das KI-Kontingent ist aufgebraucht.', quota)
    return { percent: 100, tone: 'rose', blocked: true, text }
  }
  if (person?.state === 'soft_exceeded') {
    const text = message || 'Dein KI-Kontingent ist aufgebraucht – ich antworte mit „Schnell“.'
    return { percent: 100, tone: 'rose', blocked: false, text }
  }
  // The server's message is left out in this branch, since it may be about something other than
  // the firm's credit.
  if (company?.state === 'warn' || company?.state === 'soft_exceeded') {
    const text =
      company.percent == null
        ? 'Das KI-Guthaben der Firma wird knapp.'
        : `Die Firma hat ${company.percent} % des KI-Guthabens genutzt.`
    // Without a figure for the firm, the meter stands at the warning threshold, for example 80,
    // while the text names no number.
    return { percent: company.percent ?? warnPercent, tone: 'yellow', blocked: false, text }
  }
  const percent = person?.percent
  // The threshold itself counts: with a `warnPercent` of 80, 79 gives no meter and 80 a yellow
  // one. From 100 on it turns rose but still isn't blocked.
  if (percent == null || percent < warnPercent) return null
  const text = message || withResetDay(`Du hast ${percent} % Deines KI-Kontingents genutzt.`, quota)
  return { percent, tone: percent >= 100 ? 'rose' : 'yellow', blocked: false, text }
}

/** Whether the meter offers to ask for more. */
export function offersMoreQuota(quota: AiQuota | null | undefined): boolean {
  const meter = quotaMeterState(quota)
  if (!quota?.canRequestMore || !meter) return false
  // A firm at 85 percent gives a meter, but no offer as long as the person's own state is "ok". A
  // missing person counts as "ok".
  return meter.percent >= 100 || (quota.person?.state ?? 'ok') !== 'ok'
}

/** "Opus 5.5 · ≈ 0,12 € je Antwort" */
export function tierPriceText({ label, estimateEurPerAnswer }: TierOffer, maximumFractionDigits = 2) {
  // Only the maximum of digits is set, so 0.126 reads "0,13" and 0.1 reads "0,1". An estimate of
  // 0.004 would become "0" with the default of two digits.
  return `${label} · ≈ ${estimateEurPerAnswer.toLocaleString('de-DE', { maximumFractionDigits })} € je Antwort`
}

/** Whether a depth can be chosen. Without a hint the menu keeps the depth's usual one. */
export function modelTierAvailability(
  tier: string,
  quota: AiQuota | null | undefined,
): { disabled: boolean; hint: string | null } {
  if (tier !== 'complex') return { disabled: false, hint: null }
  if (!quota) return { disabled: true, hint: 'Lädt …' }
  if (quota.complex?.allowed) return { disabled: false, hint: tierPriceText(quota.complex) }
  const reason = quota.complex?.blockedReason
  if (!reason) return { disabled: true, hint: 'Gerade nicht verfügbar' }
  // An unknown reason must not reach the menu as undefined; it gives a null hint and the tier
  // stays closed.
  return {
    disabled: true,
    hint: Object.hasOwn(BLOCK_REASON_HINTS, reason) ? BLOCK_REASON_HINTS[reason] : null,
  }
}

export function requestsLeftText({ spentEur, limitEur }: NonNullable<AiQuota['person']>): string {
  const spent = aiEurToRequests(spentEur)
  // A limit of 0 is still a limit and goes on to the "Noch ca." text; only null or undefined means
  // there is none.
  if (limitEur == null)
    return `ca. ${formatCount(spent)} Anfragen in diesem Monat · kein eigenes Limit, Ihr teilt die Anfragen der Firma`
  const limit = aiEurToRequests(limitEur)
  return `Noch ca. ${formatCount(Math.max(limit - spent, 0))} von ${formatCount(limit)} Anfragen in diesem Monat`
}
