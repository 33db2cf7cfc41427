import { firstAround, isTypedCharacter } from '@/design/menus/typedText'
import { foldText, type SelectOption } from './selectOption'

const PAGE_STEPS = 10

/** Moves by so many enabled options and stops at the ends. From outside the list it comes in at the near end. */
function moveOption(options: readonly SelectOption[], from: number, steps: number): number {
  const direction = Math.sign(steps)
  let reached = from
  let left = Math.abs(steps)
  for (let index = from + direction; left > 0 && index >= 0 && index < options.length; index += direction) {
    if (options[index]!.disabled) continue
    reached = index
    left -= 1
  }
  if (reached === from && from < 0) return direction > 0 ? firstOption(options) : lastOption(options)
  return reached
}

export const firstOption = (options: readonly SelectOption[]) =>
  options.findIndex((option) => !option.disabled)
const lastOption = (options: readonly SelectOption[]) => options.findLastIndex((option) => !option.disabled)

/** The option meant by the typed letters; one letter, also repeated, goes on to the next that begins with it. */
export function typedOption(options: readonly SelectOption[], from: number, typed: string): number {
  const letters = [...typed]
  const isOneLetter = letters.every((letter) => letter === letters[0])
  const wanted = foldText(isOneLetter ? letters[0]! : typed)
  const start = Math.max(0, isOneLetter ? from + 1 : from)
  return firstAround(
    options.length,
    start,
    (index) => !options[index]!.disabled && foldText(options[index]!.label).startsWith(wanted),
  )
}

/** Whether a key goes on with the typed letters. A blank does within a name, as in "WEG Bergstraße"; else it chooses. */
export function isTypedOn(event: KeyboardEvent, options: readonly SelectOption[], typed: string): boolean {
  if (event.key !== ' ') return isTypedCharacter(event)
  const begun = `${foldText(typed)} `
  return typed !== '' && options.some(({ label, disabled }) => !disabled && foldText(label).startsWith(begun))
}

/** Where a key leads among the options; undefined for a key that doesn't move. */
export function keyedOption(options: readonly SelectOption[], from: number, key: string): number | undefined {
  switch (key) {
    case 'ArrowDown':
      return moveOption(options, from, 1)
    case 'ArrowUp':
      return moveOption(options, from, -1)
    case 'PageDown':
      return moveOption(options, from, PAGE_STEPS)
    case 'PageUp':
      return moveOption(options, from, -PAGE_STEPS)
    case 'Home':
      return firstOption(options)
    case 'End':
      return lastOption(options)
  }
}
