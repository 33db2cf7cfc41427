/** The user that a sign-in ticket is for; null when the ticket doesn't tell. */
export function ticketUserId(ticket: string): string | null {
  try {
    const [head = ''] = ticket.split('.')
    const bytes = atob(head.replace(/-/g, '+').replace(/_/g, '/'))
    const { u } = JSON.parse(bytes) as { u?: unknown }
    return typeof u === 'string' ? u : null
  } catch {
    return null
  }
}
