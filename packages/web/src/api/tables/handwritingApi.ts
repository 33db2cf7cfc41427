import type { DataClass } from '@vandrel/shared/wire/documents'
import type { HandwritingReading } from '@vandrel/shared/wire/documentTools'
import { apiRequest } from '../client'
import { formOf } from '../formOf'

/** Reading a photo of handwriting. */
export const handwritingApi = {
  read: (photo: Blob, name: string, dataClass: DataClass = 'general') =>
    apiRequest<HandwritingReading>('POST', '/api/handwriting/read', {
      form: formOf({ dataClass, file: new File([photo], name, { type: photo.type }) }),
    }),
}
