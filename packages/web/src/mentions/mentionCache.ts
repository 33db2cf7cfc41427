import { MENTION_SEARCH_LIMITS, mentionKey, type MentionRef } from '@vandrel/shared'
import { defineStore } from 'pinia'
import { computed, shallowReactive, toValue, watchEffect, type MaybeRefOrGetter } from 'vue'
import { currentToken } from '@/api/client'
import { isApiError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import type { MentionItem } from '@vandrel/shared/wire/mentions'
import { mentionsApi } from '@/api/tables/mentionsApi'
import { reportUnless } from '@/platform/failures'

/** What references stand for; asked in batches, each thing once at a time. */
export const useMentionCache = defineStore('mentions', () => {
  const items = shallowReactive(new Map<string, MentionItem>())
  const waiting = new Map<string, MentionRef>()
  let resolving = new Set<string>()
  let timer: ReturnType<typeof setTimeout> | undefined

  function ask(ref: MentionRef) {
    const key = mentionKey(ref)
    if (!currentToken() || items.has(key) || waiting.has(key) || resolving.has(key)) return
    waiting.set(key, ref)
    timer ??= setTimeout(resolveWaiting)
  }

  async function resolveWaiting() {
    const batch = [...waiting].slice(0, MENTION_SEARCH_LIMITS.resolveMax)
    const own = resolving
    for (const [key] of batch) {
      waiting.delete(key)
      own.add(key)
    }
    timer = waiting.size > 0 ? setTimeout(resolveWaiting) : undefined
    try {
      const answer = await mentionsApi.resolve(batch.map(([, ref]) => ref))
      for (const item of answer.items) items.set(mentionKey(item), item)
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
  }
  onSessionEnd(reset)

  return { items, ask, reset }
})

/** The thing that a reference stands for, once it is known. */
export function useMentionRef(ref: MaybeRefOrGetter<MentionRef>) {
  const cache = useMentionCache()
  const item = computed(() => cache.items.get(mentionKey(toValue(ref))))
  watchEffect(() => {
    if (!item.value) cache.ask(toValue(ref))
  })
  return item
}

/** Shows a thing picked a moment ago without asking the server for it. */
export function primeMention(item: MentionItem) {
  useMentionCache().items.set(mentionKey(item), { ...item, access: true })
}
