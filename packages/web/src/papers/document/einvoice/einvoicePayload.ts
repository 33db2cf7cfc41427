import { decodeXml } from '@vandrel/shared'
import type { EInvoicePayload } from '@vandrel/shared/wire/einvoice'
import { fileToBase64 } from '@/platform/fileToBase64'

/** A file as the check takes it; null for one that is neither PDF nor XML. */
export async function einvoicePayload(file: File): Promise<EInvoicePayload | null> {
  const name = file.name.toLowerCase()
  if (file.type === 'application/pdf' || name.endsWith('.pdf')) return { pdfBase64: await fileToBase64(file) }
  if (name.endsWith('.xml') || file.type.includes('xml')) {
    return { xml: decodeXml(new Uint8Array(await file.arrayBuffer())) }
  }
  return null
}
