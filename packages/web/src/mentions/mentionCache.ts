import { MENTION_SEARCH_LIMITS, mentionKey, type MentionRef } from '@vandrel/shared'
import { defineStore } from 'pinia'
import { computed, shallowReactive, toValue, watchEffect, type MaybeRefOrGetter } from 'vue'
import { hasChangedSince, onOvertaken } from '@/api/changes'
import { currentToken } from '@/api/client'
import { isApiError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import type { MentionItem } from '@vandrel/shared/wire/mentions'
import { mentionsApi } from '@/api/tables/mentionsApi'
import { reportUnless } from '@/platform/failures'

/** What references stand for; asked in batches, each thing once at a time, and again once something has changed. */
export const useMentionCache = defineStore('mentions', () => {
  const items = shallowReactive(new Map<string, MentionItem>())
  const askedAt = new Map<string, number>()
  const waiting = new Map<string, MentionRef>()
  let resolving = new Set<string>()
  let timer: ReturnType<typeof setTimeout> | undefined

  function ask(ref: MentionRef) {
    const key = mentionKey(ref)
    const isFresh = items.has(key) && !hasChangedSince(askedAt.get(key) ?? 0)
    if (!currentToken() || isFresh || waiting.has(key) || resolving.has(key)) return
    waiting.set(key, ref)
    timer ??= setTimeout(resolveWaiting)
  }

  function keep(item: MentionItem, since = Date.now()) {
    askedAt.set(mentionKey(item), since)
    items.set(mentionKey(item), item)
  }

  async function resolveWaiting() {
    const since = Date.now()
    const batch = [...waiting].slice(0, MENTION_SEARCH_LIMITS.resolveMax)
    const own = resolving
    for (const [key] of batch) {
      waiting.delete(key)
      own.add(key)
    }
    timer = waiting.size > 0 ? setTimeout(resolveWaiting) : undefined
    try {
      const answer = await mentionsApi.resolve(batch.map(([, ref]) => ref))
      for (const item of answer.items) keep(item, since)
    } catch (error) {
      reportUnless(error, isApiError) // whoever next shows one of them asks again.
    } finally {
      for (const [key] of batch) own.delete(key)
    }
  }

  function reset() {
    clearTimeout(timer)
    timer = undefined
    waiting.clear()
    resolving = new Set()
    items.clear()
    askedAt.clear()
  }
  onSessionEnd(reset)

  return { items, ask, keep, reset }
})

/** The thing that a reference stands for, once it is known. */
export function useMentionRef(ref: MaybeRefOrGetter<MentionRef>) {
  const cache = useMentionCache()
  const item = computed(() => cache.items.get(mentionKey(toValue(ref))))
  const look = () => cache.ask(toValue(ref))
  watchEffect(look)
  onOvertaken(look) // what was "kein Zugriff" may be open by now
  return item
}

/** Shows a thing picked a moment ago without asking the server for it. */
export function primeMention(item: MentionItem) {
  useMentionCache().keep({ ...item, access: true })
}
