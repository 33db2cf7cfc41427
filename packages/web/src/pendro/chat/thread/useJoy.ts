import { onScopeDispose, readonly, ref } from 'vue'

const JOY_MS = 2400

/** Pendro is glad for a moment; every new reason lets the moment begin again. */
export function useJoy() {
  const isGlad = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  function rejoice() {
    isGlad.value = true
    clearTimeout(timer)
    timer = setTimeout(() => (isGlad.value = false), JOY_MS)
  }

  return { isGlad: readonly(isGlad), rejoice }
}
