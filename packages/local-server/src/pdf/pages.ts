import {
  decodePDFRawStream,
  degrees,
  PDFArray,
  PDFDict,
  PDFDocument,
  PDFName,
  PDFNumber,
  PDFRawStream,
  PDFRef,
  PDFStream,
  type PDFObject,
  type PDFPage,
} from '@cantoo/pdf-lib'
import type { PageEditRequest } from '@vandrel/shared/wire/documentTools'
import { noSuchPage } from './requests'
import { bytesOf, withPdf } from './withPdf'

/** What a page may take over from the branch of the page tree in which it hangs. */
const INHERITED = ['Resources', 'MediaBox', 'CropBox', 'Rotate'].map((name) => PDFName.of(name))

export function pageAt(pdf: PDFDocument, number: number): PDFPage {
  const page = pdf.getPages()[number - 1]
  if (!page) throw noSuchPage('page')
  return page
}

/** 0, 90, 180 or 270, clockwise. */
export const turnOf = (page: PDFPage) => ((page.getRotation().angle % 360) + 360) % 360

/** The page's size as a reader shows it. */
export function shownSize(page: PDFPage) {
  const { width, height } = page.getCropBox()
  return turnOf(page) % 180 === 0 ? { width, height } : { width: height, height: width }
}

/** Changes the file itself and doesn't copy its pages, so that its form and its attachments stay. */
export const editPages = (bytes: Uint8Array, { order, ops }: PageEditRequest, appended?: Uint8Array) =>
  withPdf(bytes, async (pdf) => {
    for (const turn of ops) {
      const page = pageAt(pdf, turn.page)
      page.setRotation(degrees((turnOf(page) + turn.degrees) % 360))
    }
    const added = appended
      ? await withPdf(appended, (other) => pdf.copyPages(other, other.getPageIndices()))
      : []
    const pages = [...order.map((number) => pageAt(pdf, number)), ...added]
    const deleted = pdf.getPages().filter((page) => !pages.includes(page))
    hangPages(pdf, pages)
    erasePages(pdf, deleted)
    return { bytes: await bytesOf(pdf), pages: pages.map(shownSize) }
  })

function hangPages({ catalog, context }: PDFDocument, pages: PDFPage[]) {
  for (const { node } of pages) {
    for (const name of INHERITED) {
      const value = node.getInheritableAttribute(name)
      if (value) node.set(name, value)
    }
    node.set(PDFName.of('Parent'), catalog.get(PDFName.of('Pages'))!)
  }
  catalog.Pages().set(PDFName.of('Kids'), context.obj(pages.map(({ ref }) => ref)))
  catalog.Pages().set(PDFName.of('Count'), PDFNumber.of(pages.length))
}

/** Nothing of a deleted page may stay in the file, where whoever gets it could still dig it out. */
function erasePages(pdf: PDFDocument, deleted: PDFPage[]) {
  if (deleted.length === 0) return
  const { context } = pdf
  const lostMarks = new Set(
    deleted.flatMap(({ node }) => node.Annots()?.asArray() ?? []).map((one) => context.lookup(one)),
  )
  for (const { acroField } of pdf.catalog.getAcroForm() ? pdf.getForm().getFields() : []) {
    if (acroField.getWidgets().every(({ dict }) => lostMarks.has(dict)))
      pdf.getForm().acroForm.removeField(acroField)
  }
  for (const { ref } of deleted) context.delete(ref)

  const reached = new Set<PDFObject | undefined>([context.trailerInfo.Root, context.trailerInfo.Info])
  for (const object of reached) {
    if (object instanceof PDFRef) reached.add(context.lookup(object))
    else if (object instanceof PDFStream) reached.add(object.dict)
    else if (object instanceof PDFDict) object.values().forEach((value) => reached.add(value))
    else if (object instanceof PDFArray) object.asArray().forEach((value) => reached.add(value))
  }
  for (const [ref] of context.enumerateIndirectObjects()) if (!reached.has(ref)) context.delete(ref)
}

/** Drawing nothing takes few bytes, so a longer stream need not be unpacked. */
const BLANK_BYTES_MAX = 512

/** Only a page on which nothing at all is drawn: a scan without recognised text may hold anything. */
function isBlank({ node, doc }: PDFPage) {
  if (node.Annots()?.size()) return false
  const contents = node.Contents()
  const streams = contents instanceof PDFArray ? contents.asArray() : contents ? [contents] : []
  return streams.every((one) => {
    const stream = doc.context.lookup(one)
    if (!(stream instanceof PDFRawStream) || stream.getContentsSize() > BLANK_BYTES_MAX) return false
    return /^(?:[\s\d.+qQ-]|cm)*$/.test(Buffer.from(decodePDFRawStream(stream).decode()).toString('latin1'))
  })
}

const blankPagesOf = (pdf: PDFDocument) =>
  pdf.getPages().flatMap((page, index) => (isBlank(page) ? [index + 1] : []))

export const surveyPages = (bytes: Uint8Array) =>
  withPdf(bytes, (pdf) => ({ pageCount: pdf.getPageCount(), blankPages: blankPagesOf(pdf) }))

/** A file for each part that has a page which isn't blank. Cut the same way again, the bytes are the same. */
export const splitPages = (bytes: Uint8Array, startsAt: number[], stackTitle: string) =>
  withPdf(bytes, async (pdf) => {
    if (startsAt.some((page) => page > pdf.getPageCount())) throw noSuchPage('startsAt')
    const blankPages = blankPagesOf(pdf)
    const parts: number[][] = [[]]
    for (const index of pdf.getPageIndices()) {
      if (startsAt.includes(index + 1)) parts.push([])
      if (!blankPages.includes(index + 1)) parts.at(-1)!.push(index)
    }

    const files: { title: string; bytes: Uint8Array; pages: number[] }[] = []
    for (const indices of parts.filter((part) => part.length > 0)) {
      const title = `${stackTitle.slice(0, 180)} (Teil ${files.length + 1})`
      const part = await PDFDocument.create({ updateMetadata: false })
      part.setTitle(title) // also keeps two equal parts from being taken for one file
      for (const page of await part.copyPages(pdf, indices)) part.addPage(page)
      files.push({ title, bytes: await bytesOf(part), pages: indices.map((index) => index + 1) })
    }
    return files
  })
