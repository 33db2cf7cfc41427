import { api } from '@/api/tables/api'

/** Whether the firm's server answers, which a network connection alone doesn't tell. */
export async function serverReachable(): Promise<boolean> {
  try {
    await api.health()
    return true
  } catch {
    return false
  }
}
