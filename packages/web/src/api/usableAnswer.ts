import { isRecord } from '@vandrel/shared'
import { unusableAnswer } from './errors'

/* The page of a guest Wi-Fi also answers with 200. Taken for a list, it would replace what the device has kept. */

export function usableList<Item>(answer: Item[]): Item[] {
  if (!Array.isArray(answer)) throw unusableAnswer()
  return answer
}

export function usableRecord<Answer extends object>(answer: Answer): Answer {
  if (!isRecord(answer)) throw unusableAnswer()
  return answer
}

export function usablePage<Page extends { items: unknown[] }>(answer: Page): Page {
  usableList(answer?.items)
  return answer
}
