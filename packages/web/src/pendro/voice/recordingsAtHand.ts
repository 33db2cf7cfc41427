import { onSessionEnd } from '@/api/session'
import { keptDrafts } from '@/offline/keptDrafts'

/** Of what the browser has understood already, which is kept as a text. */
export const WORDS_TYPE = 'text/plain'

const kept = keptDrafts<Blob>('vandrel-recordings')
let atHand: readonly Blob[] = []
onSessionEnd(() => (atHand = []))

function change(recordings: readonly Blob[]) {
  atHand = recordings
  kept.keep(atHand)
}

export const letGoOfRecording = (sound: Blob) => change(atHand.filter((one) => one !== sound))

/** `former` is what was recorded of it before. */
export const holdRecording = (sound: Blob, former = sound) =>
  change([...atHand.filter((one) => one !== former), sound])

export const takeLeftRecordings = kept.takeLeft
