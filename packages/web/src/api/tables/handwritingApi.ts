/*
 * Sends a photo as a form and answers with its reading. The blob is wrapped in a `File` because it
 * has no name itself; its type is kept.
 */
import { post } from '../post'
import type { DataClass } from '@vandrel/shared/wire/documents'
import type { HandwritingReading } from '@vandrel/shared/wire/documentTools'
import { formOf } from '../formOf'

/** Reading a photo of handwriting. */
export const handwritingApi = {
  read: (photo: Blob, name: string, dataClass: DataClass = 'general') =>
    post<HandwritingReading>('/api/handwriting/read', undefined, 'same', {
      form: formOf({ dataClass, file: new File([photo], name, { type: photo.type }) }),
    }),
}
