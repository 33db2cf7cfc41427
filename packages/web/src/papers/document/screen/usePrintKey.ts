import type { PDFDocumentProxy } from 'pdfjs-dist'
import { onMounted, onUnmounted } from 'vue'
import { printPdf } from '@/papers/widgets/evidence/printPdf'

/** The browser would print the screen, which holds only the paper's data. A sheet that is open is printed as it stands. */
export function usePrintKey(paper: () => PDFDocumentProxy | null | undefined, title: () => string) {
  async function onKeydown(event: KeyboardEvent) {
    const isPrint =
      (event.ctrlKey || event.metaKey) && !event.shiftKey && !event.altKey && event.key.toLowerCase() === 'p'
    const pdf = paper()
    if (!isPrint || !pdf || document.querySelector('[aria-modal="true"]')) return
    event.preventDefault()
    const bytes = new Uint8Array(await pdf.getData())
    printPdf(new Blob([bytes], { type: 'application/pdf' }), `${title()}.pdf`)
  }

  onMounted(() => window.addEventListener('keydown', onKeydown))
  onUnmounted(() => window.removeEventListener('keydown', onKeydown))
}
