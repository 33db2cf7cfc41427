/** Something that runs by itself: a workflow, or a recurring job of the assistant. Both may have the same `id`. */
export interface AutomationItem {
  id: string
  source: 'workflow' | 'schedule'
  name: string
  enabled: boolean
  triggerKind: 'event' | 'form' | 'date' | 'watchdog' | 'schedule'
  triggerText: string
  /** How many open items wait for the user. */
  needsYou: number
  light: 'ok' | 'warn' | 'off' | 'error'
  lastRunAt: string | null
  nextRunAt: string | null
  /** Runs in the last 30 days. */
  runs30: number
  /** False for a colleague's job. Without it, whoever may write switches it. */
  canEdit?: boolean
}

export interface AutomationOverview {
  items: AutomationItem[]
  /** Nothing starts. */
  paused: boolean
  /** `brake`: the server stopped everything after too many runs at once. Any other value is a person's pause. */
  pausedReason: string | null
}

/** A workflow that the server offers ready-made. */
export interface AutomationTemplate {
  id: string
  name: string
  description: string
}
