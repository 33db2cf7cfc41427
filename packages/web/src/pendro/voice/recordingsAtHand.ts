import { onSessionEnd } from '@/api/session'
import { keptDrafts } from '@/offline/keptDrafts'

const kept = keptDrafts<Blob>('vandrel-recordings')
let atHand: readonly Blob[] = []
onSessionEnd(() => (atHand = []))

function change(recordings: readonly Blob[]) {
  atHand = recordings
  kept.keep(atHand)
}

export const letGoOfRecording = (sound: Blob) => change(atHand.filter((one) => one !== sound))

export const holdRecording = (sound: Blob) => change([...atHand.filter((one) => one !== sound), sound])

export const takeLeftRecordings = kept.takeLeft
