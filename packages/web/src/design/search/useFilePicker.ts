import { readonly, ref, toValue, type MaybeRefOrGetter } from 'vue'

interface FilePickerOptions {
  accept?: MaybeRefOrGetter<string | undefined>
  multiple?: MaybeRefOrGetter<boolean | undefined>
  capture?: MaybeRefOrGetter<string | undefined>
}

/** How long a chooser that closed may take to hand over its files. */
const GRACE_MS = 1000

/** Opens the platform's file chooser from code; gives an empty list when nothing was chosen. */
export function useFilePicker(options: FilePickerOptions = {}) {
  const picking = ref(false)
  let running: Promise<File[]> | undefined

  function open(): Promise<File[]> {
    if (running) return running
    picking.value = true
    running = chooseFiles({
      accept: toValue(options.accept),
      multiple: toValue(options.multiple),
      capture: toValue(options.capture),
    }).finally(() => {
      running = undefined
      picking.value = false
    })
    return running
  }

  return { open, picking: readonly(picking) }
}

function chooseFiles(wanted: { accept?: string; multiple?: boolean; capture?: string }): Promise<File[]> {
  const input = document.createElement('input')
  input.type = 'file'
  input.className = 'only-readers'
  input.tabIndex = -1
  input.ariaHidden = 'true'
  input.multiple = !!wanted.multiple
  if (wanted.accept) input.accept = wanted.accept
  if (wanted.capture) input.setAttribute('capture', wanted.capture)

  return new Promise((resolve) => {
    const listening = new AbortController()
    const { signal } = listening
    let graceTimer: ReturnType<typeof setTimeout> | undefined

    function finish(files: File[]) {
      clearTimeout(graceTimer)
      clearTimeout(armTimer)
      listening.abort()
      input.remove()
      resolve(files)
    }

    // Not every platform reports a closed chooser: the window's return tells it.
    function onReturn() {
      if (document.visibilityState !== 'visible') return
      clearTimeout(graceTimer)
      graceTimer = setTimeout(finish, GRACE_MS, [])
    }

    input.addEventListener('change', () => finish([...(input.files ?? [])]), { signal })
    input.addEventListener('cancel', () => finish([]), { signal })
    const armTimer = setTimeout(() => {
      window.addEventListener('focus', onReturn, { signal })
      document.addEventListener('visibilitychange', onReturn, { signal })
    }) // once the click that opens the chooser is over

    document.body.append(input)
    input.click()
  })
}
