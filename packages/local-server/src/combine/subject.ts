/*
 * Joins uploaded photos into one PDF and takes it in like any other upload.
 */
import type { CombineResult } from '@vandrel/shared/wire/documentTools'
import { parse } from 'node:path'
import type { Subject } from '../core/subject'
import { describeSummary } from '../documents/describeDocument'
import { checkSize, cleanFileName } from '../documents/fileTypes'
import { invalid } from '../http/refusal'
import { takeInBytes } from '../uploads/intake'
import { readForm, textFields } from '../uploads/uploadForm'
import { photosToPdf } from './photosToPdf'

const PHOTOS_MAX = 30

export default {
  routes(api) {
    api.post('/documents/combine', async (c) => {
      const form = await readForm(c)
      // Text fields are left out here and go along as `fields` later. The pages follow the order
      // of the files in the form.
      const photos = Object.values(form).filter((value) => value instanceof File)
      if (photos.length < 2 || photos.length > PHOTOS_MAX) {
        throw invalid('files', `Ein Dokument entsteht aus 2 bis ${PHOTOS_MAX} Fotos.`)
      }
      const bytes = await photosToPdf(photos)
      // The limit is checked on the finished PDF, whose size isn't known before.
      checkSize(bytes.length)
      // Named after the first photo: `Seite.jpg` becomes `Seite.pdf`.
      const fileName = `${parse(cleanFileName(photos[0]!.name)).name}.pdf`
      const { session } = c.var
      const { document, duplicate } = takeInBytes(session, {
        bytes,
        fileName,
        mime: 'application/pdf',
        fields: textFields(form),
      })
      const answer: CombineResult = { document: describeSummary(session, document), duplicate }
      // 200 tells that the document was already there, 201 that a new one was made.
      return c.json(answer, duplicate ? 200 : 201)
    })
  },
} satisfies Subject
