import { readonly, ref, toValue, type MaybeRefOrGetter } from 'vue'

interface FilePickerOptions {
  accept?: MaybeRefOrGetter<string | undefined>
  multiple?: MaybeRefOrGetter<boolean | undefined>
  capture?: MaybeRefOrGetter<string | undefined>
}

interface Wanted {
  accept?: string
  multiple?: boolean
  capture?: string
}

/** A chooser that has been closed for so long without a word counts as closed: the user may open another. */
const SILENCE_MS = 1000
/** Its files are still taken, for a phone may first convert photos and films, or fetch them from a cloud. */
const LATEST_MS = 120_000

/** Opens the platform's file chooser from code; gives an empty list when nothing was chosen. */
export function useFilePicker(options: FilePickerOptions = {}) {
  const picking = ref(false)
  let chooser: ReturnType<typeof openChooser> | undefined

  function open(): Promise<File[]> {
    if (chooser && picking.value) return chooser.files
    chooser?.giveUp()
    const own = openChooser(
      {
        accept: toValue(options.accept),
        multiple: toValue(options.multiple),
        capture: toValue(options.capture),
      },
      () => (picking.value = false),
    )
    chooser = own
    picking.value = true
    return own.files
  }

  return { open, picking: readonly(picking) }
}

function openChooser(wanted: Wanted, onClosed: () => void) {
  const input = document.createElement('input')
  input.type = 'file'
  input.className = 'only-readers'
  input.tabIndex = -1
  input.ariaHidden = 'true'
  input.multiple = !!wanted.multiple
  if (wanted.accept) input.accept = wanted.accept
  if (wanted.capture) input.setAttribute('capture', wanted.capture)

  let resolve!: (files: File[]) => void
  const files = new Promise<File[]>((done) => (resolve = done))
  const listening = new AbortController()
  const { signal } = listening
  let timer: ReturnType<typeof setTimeout> | undefined

  function finish(chosen: File[]) {
    clearTimeout(timer)
    listening.abort()
    input.remove()
    onClosed()
    resolve(chosen)
  }
  const giveUp = () => finish([])

  // Not every platform reports a closed chooser: the window's return tells it.
  function onReturn() {
    if (document.visibilityState !== 'visible') return
    clearTimeout(timer)
    timer = setTimeout(() => {
      onClosed()
      timer = setTimeout(giveUp, LATEST_MS)
    }, SILENCE_MS)
  }

  input.addEventListener('change', () => finish([...(input.files ?? [])]), { signal })
  input.addEventListener('cancel', giveUp, { signal })
  timer = setTimeout(() => {
    window.addEventListener('focus', onReturn, { signal })
    document.addEventListener('visibilitychange', onReturn, { signal })
  }) // once the click that opens the chooser is over

  document.body.append(input)
  input.click()
  return { files, giveUp }
}
