/*
 * Turns key presses into a new active entry of a container. A keydown passes the filter in
 * `isMove`, `targetOf` resolves it to an index through `step` or `byLetters`, and `activate`
 * stores that index and then focuses the entry or scrolls it into view. The entries are queried
 * from the DOM again on each call, so an index holds only for the list of that moment. Nothing
 * listens for keys here: the caller has to pass its events to `onKeydown`.
 */
import { onScopeDispose, ref, toValue, type MaybeRefOrGetter, type Ref } from 'vue'
import { createTypedText, firstAround, isTypedCharacter } from './typedText'

export interface RovingFocusOptions {
  /** Which elements inside the container are the entries. */
  selector: string
  /** May be shared with the caller. */
  activeIndex?: Ref<number>
  orientation?: MaybeRefOrGetter<'vertical' | 'horizontal' | 'both'>
  /** Arrows go round at the ends. */
  loop?: boolean
  /** Typed letters jump to an entry. */
  typeahead?: boolean
  /** When false, the focus stays where it is and only the active index moves. */
  moveFocus?: boolean
}

const FORWARD = { vertical: ['ArrowDown'], horizontal: ['ArrowRight'], both: ['ArrowDown', 'ArrowRight'] }
const BACKWARD = { vertical: ['ArrowUp'], horizontal: ['ArrowLeft'], both: ['ArrowUp', 'ArrowLeft'] }

/**
 * Base sensitivity ignores case and accents, so typing "a" also finds "Ä".
 */
const words = new Intl.Collator('de', { sensitivity: 'base' })

/** Moves among the entries of a container by keys, and skips the disabled ones. */
export function useRovingFocus(
  container: MaybeRefOrGetter<Element | null | undefined>,
  {
    selector,
    activeIndex = ref(-1),
    orientation = 'vertical',
    loop = true,
    typeahead = false,
    moveFocus = true,
  }: RovingFocusOptions,
) {
  const items = () => [...(toValue(container)?.querySelectorAll<HTMLElement>(selector) ?? [])]
  const typed = createTypedText()
  // Without this, the timer of the last typed letter could outlive the scope.
  onScopeDispose(typed.clear)

  // Real focus wins over the stored index, so after a click or Tab into an entry the keys go on
  // from there.
  function currentIndex(entries: HTMLElement[]) {
    const focused = moveFocus ? entries.findIndex((entry) => entry.contains(document.activeElement)) : -1
    return focused >= 0 ? focused : activeIndex.value
  }

  function activate(entries: HTMLElement[], index: number) {
    const entry = entries[index]
    if (!entry) return
    activeIndex.value = index
    if (moveFocus) entry.focus()
    else entry.scrollIntoView({ block: 'nearest' })
  }

  /** The next enabled entry in a direction, or -1. */
  function step(entries: HTMLElement[], from: number, direction: 1 | -1, wrap: boolean) {
    const { length } = entries
    for (let steps = 1; steps <= length; steps += 1) {
      const next = from + direction * steps
      if (!wrap && (next < 0 || next >= length)) return -1
      // Adding the length keeps the remainder from going negative: among 3 entries, -1 becomes 2
      // and 3 becomes 0.
      const index = (next + length) % length
      if (!isDisabled(entries[index]!)) return index
    }
    return -1
  }

  function byLetters(entries: HTMLElement[], key: string) {
    // The same letter again keeps the text at one letter and starts the search one entry further,
    // so "b", "b" walks through the entries with b. "b", "e" becomes "be" and starts at the
    // current entry, which stays active if it still matches.
    const text = typed.set(typed.text() === key ? key : typed.text() + key)
    const start = Math.max(0, currentIndex(entries) + (text.length === 1 ? 1 : 0))
    return firstAround(entries.length, start, (index) => {
      const entry = entries[index]!
      return !isDisabled(entry) && words.compare(labelOf(entry).slice(0, text.length), text) === 0
    })
  }

  function targetOf({ key }: KeyboardEvent, entries: HTMLElement[]): number {
    const current = currentIndex(entries)
    if (FORWARD[toValue(orientation)].includes(key)) return step(entries, current, 1, loop)
    if (BACKWARD[toValue(orientation)].includes(key)) {
      // With nothing active, a step back from -1 would wrap to index 1 of 3; starting from the
      // length reaches the last entry first.
      return current < 0 ? step(entries, entries.length, -1, false) : step(entries, current, -1, loop)
    }
    if (key === 'Home') return step(entries, -1, 1, false)
    if (key === 'End') return step(entries, entries.length, -1, false)
    return byLetters(entries, key)
  }

  function isMove(event: KeyboardEvent) {
    if (event.ctrlKey || event.metaKey || event.altKey) return false // the browser's own shortcuts
    const keys = [...FORWARD[toValue(orientation)], ...BACKWARD[toValue(orientation)], 'Home', 'End']
    return keys.includes(event.key) || (typeahead && isTypedCharacter(event))
  }

  /** True when the key was one of its own; its default is prevented then. */
  function onKeydown(event: KeyboardEvent): boolean {
    if (event.isComposing || !isMove(event)) return false
    const entries = items()
    if (entries.length === 0) return false
    // Also prevented when the target is -1, in which case `activate` changes nothing.
    event.preventDefault()
    activate(entries, targetOf(event, entries))
    return true
  }

  function focusFirst() {
    const entries = items()
    activate(entries, step(entries, -1, 1, false))
  }

  function focusLast() {
    const entries = items()
    activate(entries, step(entries, entries.length, -1, false))
  }

  return {
    activeIndex,
    onKeydown,
    focusFirst,
    focusLast,
    // Unlike the keys, this doesn't skip a disabled entry; an index outside the list changes
    // nothing.
    focusIndex: (index: number) => activate(items(), index),
    items,
  }
}

const isDisabled = (entry: HTMLElement) =>
  (entry as HTMLButtonElement).disabled === true || entry.getAttribute('aria-disabled') === 'true'

/**
 * Composing accents makes "ä" a single unit, so cutting the label to the typed length compares
 * like with like.
 */
const labelOf = (entry: HTMLElement) => (entry.dataset.label ?? entry.textContent).trim().normalize()
