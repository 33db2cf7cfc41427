import { computed, readonly, ref, type Ref } from 'vue'

interface Breakpoint {
  isDesktop: Readonly<Ref<boolean>>
  isMobile: Readonly<Ref<boolean>>
}

let shared: Breakpoint | undefined

/** Whether the window is desktop-wide. One listener serves the whole app, for as long as it runs. */
export function useBreakpoint(): Breakpoint {
  return (shared ??= watchWindowWidth())
}

function watchWindowWidth(): Breakpoint {
  const isDesktop = ref(false)
  if (typeof window !== 'undefined') {
    const wide = window.matchMedia('(min-width: 1024px)') // the same limit as in the styles
    isDesktop.value = wide.matches
    wide.addEventListener('change', () => (isDesktop.value = wide.matches))
  }
  return { isDesktop: readonly(isDesktop), isMobile: computed(() => !isDesktop.value) }
}
