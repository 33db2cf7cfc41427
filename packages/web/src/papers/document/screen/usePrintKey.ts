import type { PDFDocumentProxy } from 'pdfjs-dist'
import { onMounted, onUnmounted } from 'vue'
import { attempt } from '@/design/states/useAction'
import { printPdf } from '@/papers/widgets/evidence/printPdf'

/**
 * The browser would print the screen, which holds only the paper's data. A sheet that is open is printed as it stands.
 * Stamps lie beside the paper: with some, `loadStamped` gives the file that has them.
 */
export function usePrintKey(
  paper: () => PDFDocumentProxy | null | undefined,
  title: () => string,
  loadStamped: () => Promise<Blob> | undefined,
) {
  async function onKeydown(event: KeyboardEvent) {
    const isPrint =
      (event.ctrlKey || event.metaKey) && !event.shiftKey && !event.altKey && event.key.toLowerCase() === 'p'
    const pdf = paper()
    if (!isPrint || !pdf || document.querySelector('[aria-modal="true"]')) return
    event.preventDefault()
    await attempt(async () => {
      const file =
        (await loadStamped()) ?? new Blob([new Uint8Array(await pdf.getData())], { type: 'application/pdf' })
      printPdf(file, `${title()}.pdf`)
    })
  }

  onMounted(() => window.addEventListener('keydown', onKeydown))
  onUnmounted(() => window.removeEventListener('keydown', onKeydown))
}
