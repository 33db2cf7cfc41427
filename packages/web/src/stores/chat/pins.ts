/*
 * Keeps the pinned answers of the signed-in user in memory and in the device's storage. A change
 * of session owner unlocks that user's pins and then reads them, while the end of a session
 * empties only the list in memory. Changes by the user replace the whole list, which is shallow
 * and must not be altered in place.
 */
import { cutText, isRecord } from '@vandrel/shared'
import { shallowRef, watch, type Ref } from 'vue'
import { ApiError } from '@/api/errors'
import { onSessionEnd, sessionOwner, watchSession } from '@/api/session'
import { onStoredElsewhere } from '@/platform/localText'
import { getStoredJson, removeStored, setStoredJson } from '@/platform/storage'
import { PINS_KEY, unlockPins } from './keptPins'
import type { ThreadMessage } from './messages'

/** An answer that the user wants at hand. Pins lie on the device alone, locked while their user is signed out. */
export interface ChatPin {
  id: string
  conversationId: string | null
  question: string
  text: string
  at: string
}

const PINS_MAX = 40
const TEXT_MAX = 400

const isPin = (stored: unknown): stored is ChatPin => isRecord(stored) && typeof stored.id === 'string'

const pinIdOf = ({ id, key }: ThreadMessage) => id ?? key

/**
 * Takes out bold marks and source numbers with the space before them: "Das kostet **40 Euro**
 * [2]." becomes "Das kostet 40 Euro."
 */
function pinText(answer: string) {
  const plain = answer
    .replaceAll('**', '')
    .replace(/\s*\[\d{1,2}\]/g, '')
    .replace(/\n{3,}/g, '\n\n')
  return cutText(plain.trim(), TEXT_MAX)
}

export function createPins(activeId: Ref<string | null>) {
  const pins = shallowRef<ChatPin[]>([])

  async function read() {
    const isSameSession = watchSession()
    const stored = await getStoredJson(PINS_KEY)
    // The session may have changed during the read, and its result must not reach the next user.
    if (isSameSession()) pins.value = Array.isArray(stored) ? stored.filter(isPin) : []
  }
  onStoredElsewhere(PINS_KEY, read)

  async function loadPins() {
    const isSameSession = watchSession()
    const owner = sessionOwner()
    // Unlocking has to come before the read.
    if (owner) await unlockPins(owner.userId)
    if (isSameSession()) await read()
  }

  async function keep(next: ChatPin[]) {
    // The list shows the change before it is stored. A failed write reaches the caller as an
    // error.
    pins.value = next
    if (!(await setStoredJson(PINS_KEY, next))) {
      throw new ApiError(0, 'storage', 'Das konnte auf diesem Gerät nicht gespeichert werden.')
    }
  }

  const isPinned = (message: ThreadMessage) => pins.value.some(({ id }) => id === pinIdOf(message))

  const unpin = (id: string) => keep(pins.value.filter((pin) => pin.id !== id))

  /** Tells whether the answer is pinned now. */
  async function togglePin(answer: ThreadMessage): Promise<boolean> {
    const id = pinIdOf(answer)
    if (isPinned(answer)) return unpin(id).then(() => false)
    const pin: ChatPin = {
      id,
      conversationId: activeId.value,
      question: answer.question ?? '',
      text: pinText(answer.text),
      at: new Date().toISOString(),
    }
    // The newest pin stands first, so a 41st pushes out the oldest.
    await keep([pin, ...pins.value].slice(0, PINS_MAX))
    return true
  }

  async function clearPins() {
    pins.value = []
    await removeStored(PINS_KEY)
  }

  onSessionEnd(() => (pins.value = []))
  watch(sessionOwner, loadPins, { immediate: true })

  return { pins, loadPins, isPinned, togglePin, unpin, clearPins }
}
