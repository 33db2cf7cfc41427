import { TEAM_LIMITS } from '@vandrel/shared'
import { computed, shallowReactive } from 'vue'
import { onSessionEnd } from '@/api/session'
import { undoBy } from '@/design/feedback/undoBy'
import { keptDrafts } from '@/offline/keptDrafts'
import { saveFile } from '@/platform/share'
import { useToast } from '@/stores/toasts'
import type { TeamStagedFile } from '../store/outboxRecords'

/** A file beside the text that is being written. Pictures have a preview. */
export interface StagedItem extends TeamStagedFile {
  url?: string
}

const newKey = () => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 7).padEnd(5, '0')}`

function stagedItem(file: File): StagedItem {
  const isImage = file.type.startsWith('image/')
  return {
    key: newKey(),
    blob: file,
    name: file.name || (isImage ? 'foto.jpg' : 'datei'),
    mime: file.type || 'application/octet-stream',
    kind: isImage ? 'image' : 'file',
    ...(isImage && { url: URL.createObjectURL(file) }),
  }
}

/** What is staged in each channel: photos and recordings may exist nowhere else. */
const stagedIn = shallowReactive(new Map<string, readonly StagedItem[]>())
type Staged = [channelId: string, items: readonly StagedItem[]]
const kept = keptDrafts<Staged>('vandrel-team-files')
/** What is still being said: it shows here only once it has ended, or the page was closed. */
let recording: Staged | null = null
const keep = () => kept.keep(recording ? [...stagedIn, recording] : [...stagedIn])

const itemsOf = (channelId: string) => stagedIn.get(channelId) ?? []

function add(items: readonly StagedItem[], channelId: string) {
  const keys = items.map(({ key }) => key)
  stagedIn.set(channelId, [...itemsOf(channelId).filter(({ key }) => !keys.includes(key)), ...items])
  keep()
}

function drop(keys: readonly string[]) {
  for (const [channelId, items] of stagedIn) {
    for (const { key, url } of items) if (url && keys.includes(key)) URL.revokeObjectURL(url)
    const rest = items.filter(({ key }) => !keys.includes(key))
    if (rest.length > 0) stagedIn.set(channelId, rest)
    else stagedIn.delete(channelId)
  }
}

function remove(keys: readonly string[]) {
  drop(keys)
  keep()
}

const withPreview = (item: StagedItem) => (item.url ? { ...item, url: URL.createObjectURL(item.blob) } : item)

onSessionEnd(() => {
  recording = null
  drop([...stagedIn.values()].flat().map(({ key }) => key))
})

export const stagedChannels = () => stagedIn.keys()

/** Those of a page that was closed or loaded anew. */
export const restoreStaged = () =>
  kept.takeLeft((left) => left.forEach(([channelId, items]) => add(items.map(withPreview), channelId)))

/** Stands in the device's share sheet, which may be open for long: it isn't to be offered again meanwhile. */
let saving: StagedItem | undefined

/** For a channel that can't be written to any more: one after the other, as a phone saves a single file with each press. */
export function offerStaged(channelId: string) {
  const toast = useToast()
  const [next] = itemsOf(channelId)
  const text = next && `„${next.name}“ war noch nicht gesendet. In dem Kanal dafür bist Du nicht mehr.`
  if (!text || next === saving || toast.toasts.some((shown) => shown.text === text)) return
  function letGo() {
    remove([next!.key])
    offerStaged(channelId)
  }
  async function onClick() {
    const file = new File([next!.blob], next!.name, { type: next!.mime })
    saving = next
    const outcome = await saveFile(file).finally(() => (saving = undefined))
    if (outcome === 'cancelled') return false
    letGo()
  }
  toast.info(text, {
    duration: 0,
    isOnlyCopy: true,
    onDiscard: letGo,
    action: { label: 'Speichern', onClick },
  })
}

/** What goes with the next message of the channel. Files that take a while to come still belong to theirs. */
export function useStagedFiles(shown: () => string) {
  const toast = useToast()
  if (stagedIn.size === 0) void restoreStaged()

  function stage(files: readonly File[], channelId = shown()) {
    for (const file of files) {
      if (itemsOf(channelId).length >= TEAM_LIMITS.attachmentsPerMessage) {
        toast.info('Höchstens 10 Anhänge je Nachricht.')
        return
      }
      if (file.size > TEAM_LIMITS.fileMaxBytes) {
        toast.error(`„${file.name}“ ist zu groß (höchstens 25 MB).`)
        continue
      }
      add([stagedItem(file)], channelId)
    }
  }

  const stageClip = (clip: TeamStagedFile, channelId = shown()) => add([clip], channelId)

  return {
    items: computed(() => itemsOf(shown())),
    stage,
    /** A recording is never turned away: it exists nowhere else. */
    stageClip,
    /** Photos and recordings that one tap takes away can be had again, in the channel that they were for. */
    letGo(item: StagedItem, text = 'Anhang entfernt.') {
      const channelId = shown()
      remove([item.key])
      toast.info(
        text,
        undoBy(async () => stageClip(withPreview(item), channelId)),
      )
    },
    keepClip(clip: TeamStagedFile | null) {
      recording = clip && [shown(), [clip]]
      keep()
    },
    remove,
  }
}
