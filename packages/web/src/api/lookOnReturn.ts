import { onScopeDispose } from 'vue'
import { networkOnline, onAppResume, onNetworkChange } from '@/platform/network'
import { noteNews } from './changes'
import { apiRequest, lookWhenAnswered } from './client'

function look() {
  if (!networkOnline()) return // the lists would only tell that they are old
  noteNews()
  // A line carries nothing yet in the first moments after the device has called it there.
  apiRequest('GET', '/api/health', { auth: false }).catch(() => lookWhenAnswered())
}

/**
 * Colleagues work on what stays on the screen: whatever has been loaded looks again when the app or the network comes
 * back. For the frame that all screens share.
 */
export function lookOnReturn() {
  onScopeDispose(onAppResume(look))
  onScopeDispose(onNetworkChange(look))
}
