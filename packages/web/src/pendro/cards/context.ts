import type { UiIntent } from '@vandrel/shared'
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import type { ChoiceCardData, ConfirmCard, GuideStep } from '@vandrel/shared/wire/cards'
import { inject, type InjectionKey } from 'vue'
import type { CanvasItem } from '@/stores/shell/useCanvas'

/** What goes along with a yes. */
export interface ConfirmExtra {
  /** The ids of the chosen items. */
  items?: string[]
  /** The inputs that the user has changed. */
  inputs?: Record<string, string>
}

/** What a screen gives the cards that it shows. Cards ask nobody else, so the same card works on every screen. */
export interface CardActions {
  /** `label` is what the chat shows in place of the question. */
  ask(question: string, options?: { label?: string }): void
  answerChoice(card: ChoiceCardData, values: string[], text?: string): Promise<unknown>
  /** Rejects with the failure, which the card shows. The host writes the new status into the card. */
  confirm(messageKey: string, card: ConfirmCard, approve: boolean, extra?: ConfirmExtra): Promise<unknown>
  openCanvas(item: CanvasItem): void
  startAction(action: LibraryAction & { needsInput?: boolean }): void
  navigate(path: string): void
  celebrate(): void
  /** The host is answering or sending. */
  isBusy(): boolean
  canWrite(): boolean

  /** When the message with the card was written. */
  writtenAt?(messageKey: string): string | null | undefined
  sendFiles?(files: File[], text: string, options?: { source?: 'upload' | 'camera' }): Promise<unknown>
  askAbout?(question: string, documentIds: string[]): Promise<unknown>
  ui?(intent: UiIntent): void
  /** Without steps: the product tour. */
  startGuide?(steps: GuideStep[] | undefined, title: string): void
}

export const CARD_ACTIONS: InjectionKey<CardActions> = Symbol('card-actions')

const doNothing = () => {}

/** What a card gets outside any host, and what a host starts from that offers only some operations. */
export const DEFAULT_CARD_ACTIONS: Readonly<CardActions> = Object.freeze({
  ask: doNothing,
  answerChoice: () => Promise.resolve(),
  confirm: () => Promise.resolve(),
  openCanvas: doNothing,
  startAction: doNothing,
  navigate: doNothing,
  celebrate: doNothing,
  isBusy: () => false,
  canWrite: () => true,
})

export const useCardActions = (): Readonly<CardActions> => inject(CARD_ACTIONS, DEFAULT_CARD_ACTIONS)
