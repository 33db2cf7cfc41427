import { everybody, firmTable, type Firm } from '../core/session'

interface AutomationSettings {
  id: 'settings'
  /** Nothing starts. */
  paused: boolean
  pausedAt?: string | null
  /** What fits a paper starts by itself; otherwise its uploader is only told. */
  autoStart: boolean
  /** People for whose papers nothing starts by itself. */
  optedOut: string[]
}

const table = firmTable<AutomationSettings>('automationSettings', { visibleTo: everybody })

export const automationSettings = (firm: Firm): Readonly<AutomationSettings> =>
  table(firm).get('settings') ?? { id: 'settings', paused: false, autoStart: true, optedOut: [] }

export const changeAutomationSettings = (firm: Firm, changes: Partial<AutomationSettings>) =>
  table(firm).put({ ...automationSettings(firm), ...changes })
