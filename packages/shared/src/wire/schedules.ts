export interface ScheduleCadence {
  kind: 'daily' | 'weekdays' | 'weekly' | 'monthly'
  /** HH:MM, German time. */
  time: string
  /** 1 (Monday) to 7, for `weekly` only. */
  weekday?: number
  /** Day of the month, for `monthly` only. A shorter month takes its last day. */
  day?: number
}

/** A recurring job for the assistant: a request of one's own, or an action with the values stored for it. */
export interface Schedule {
  id: string
  name: string
  /** For an action: what is to be added to it. */
  prompt?: string | null
  actionId: string | null
  /** Never holds files. */
  inputs?: Record<string, string>
  cadence: ScheduleCadence
  /** The assistant's profile that answers. */
  pendroId: string | null
  enabled: boolean
  /** Tapping the notice of a run has the device read the answer aloud. */
  readAloud?: boolean
  nextRunAt: string | null
  lastRunAt: string | null
  /** `error` when the last run failed. */
  lastStatus: string | null
  lastError: string | null
  /** False for what a colleague has planned. Without it, whoever may write changes it. */
  canEdit?: boolean
}

export interface ScheduleBody {
  name: string
  prompt?: string
  actionId: string | null
  inputs: Record<string, string>
  cadence: ScheduleCadence
  pendroId: string | null
  enabled: boolean
  readAloud: boolean
}

export interface ScheduleRunResult {
  text: string
  /** Where the answer stands. */
  conversationId: string
}
