/** A profile of Pendro. The general one always answers; the others add the know-how of a subject. */
export interface PendroConfig {
  id: string
  name: string
  face: string
  /** "#RRGGBB" */
  color: string
  /** "{vorname}" stands for the user's first name. */
  greeting: string
  instructions: string
  /** An empty list allows all tools. */
  tools: string[]
  /** Set for the general profile. */
  isDefault: boolean
  /** A profile is on unless this is `false`. */
  enabled?: boolean
}

export interface PendroTool {
  name: string
  label: string
  risk: 'read' | 'write' | 'outbound' | 'irreversible'
}
