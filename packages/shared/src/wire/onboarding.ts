/** The first weeks of a new colleague. */
export interface OnboardingCase {
  id: string
  personName: string
  startDate: string
  /** The personnel folder. */
  folderId: string
  tasksDone: number
  tasksTotal: number
  closedAt: string | null
}

export interface OnboardingRequest {
  personName: string
  startDate: string
  email?: string | null
  /** Also makes a link through which the person hands in papers. */
  uploadLink: boolean
}

export interface CreatedOnboarding {
  onboarding: OnboardingCase
  tasks: { title: string; dueDate: string }[]
  uploadPath?: string | null
  /** Why no upload link was made. */
  uploadNote?: string | null
}
