import { onMounted, onUnmounted, ref, type Ref } from 'vue'
import type { Router } from 'vue-router'
import { shortcutFor } from '@/router/shortcuts'

export type PaletteMode = 'palette' | 'shortcuts'

interface ShortcutOptions {
  router: Router
  isDesktop: Readonly<Ref<boolean>>
  startNewChat: () => unknown
}

/** The keys that work on every screen of the desktop, and the state of the palette that two of them open. */
export function useShellShortcuts({ router, isDesktop, startNewChat }: ShortcutOptions) {
  const paletteOpen = ref(false)
  const paletteMode = ref<PaletteMode>('palette')

  async function onKeydown(event: KeyboardEvent) {
    // A browser that fills in a form sends a keydown without a key.
    const command = isDesktop.value && event.key && !event.defaultPrevented && shortcutFor(event)
    if (!command) return
    event.preventDefault()

    if (command === 'palette' || command === 'shortcuts') {
      paletteOpen.value = !(paletteOpen.value && paletteMode.value === command)
      paletteMode.value = command
      return
    }
    paletteOpen.value = false
    if (command === 'newChat') await startNewChat()
    await router.push(command === 'search' ? { name: 'suche' } : '/')
  }

  onMounted(() => window.addEventListener('keydown', onKeydown))
  onUnmounted(() => window.removeEventListener('keydown', onKeydown))

  return { paletteOpen, paletteMode }
}
