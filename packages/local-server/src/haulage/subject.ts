import { requireAdmin, type Subject } from '../core/subject'
import { notHere } from '../http/refusal'

export default {
  routes(api) {
    /** The rules of driving and rest are the work of experts, and a wrong finding would be worse than none. */
    api.post('/spedition/lenkzeiten/pruefen', requireAdmin, () => {
      throw notHere('Die Prüfregeln für Lenkzeiten hat dieser Server nicht.')
    })
  },
} satisfies Subject
