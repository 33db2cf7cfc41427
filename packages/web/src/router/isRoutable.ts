import type { Router } from 'vue-router'
import { CATCH_ALL } from './routes'

/** Whether a path leads to a real screen. */
export function isRoutable(router: Router, path: string): boolean {
  try {
    const { matched } = router.resolve(path)
    return matched.length > 0 && matched.every((record) => record.path !== CATCH_ALL)
  } catch {
    return false
  }
}
