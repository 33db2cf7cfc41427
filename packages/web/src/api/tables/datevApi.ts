/*
 * Takes a month's bookings from preview to finished export: the settings hold the firm's numbers,
 * the preview shows what a batch would contain, and the export is made, listed and downloaded by
 * its id. Making one relies on the preview and the list to recognise a batch that already exists.
 */
import type { DatevExport, DatevNumbers, DatevPreview, DatevSettings } from '@vandrel/shared/wire/datev'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

const MAKING_MS = 90_000

/** What the firm hands to its tax adviser. Months are written YYYY-MM. */
export const datevApi = {
  settings: (signal?: AbortSignal) =>
    apiRequest<DatevSettings>('GET', '/api/datev/settings', { signal }).then(usableRecord),
  saveSettings: (numbers: DatevNumbers) =>
    apiRequest<DatevSettings>('PUT', '/api/datev/settings', { body: numbers }).then(usableRecord),
  preview: (month: string, signal?: AbortSignal) =>
    apiRequest<DatevPreview>('GET', '/api/datev/preview', { query: { month }, signal }).then(usableRecord),
  createExport: (month: string) =>
    post<DatevExport>(
      '/api/datev/exports',
      { month },
      {
        // A batch that lacks what was filed since is no answer to the next press.
        async find(since) {
          // The preview is read at the time of the search. With 12 bookings in 2027-01, only an
          // export of that period with count 12 and the same total matches.
          const { bookings, total } = await datevApi.preview(month)
          const batch = { period: month, count: bookings.length, total }
          return inList(datevApi.exports, batch).find(since)
        },
      },
      { timeoutMs: MAKING_MS },
    ).then(usableRecord),
  exports: (signal?: AbortSignal): Promise<{ items: DatevExport[] }> =>
    apiRequest<{ items: DatevExport[] }>('GET', '/api/datev/exports', { signal }).then(usablePage),
  download: (id: string, format: 'zip' | 'csv') => fetchBlob(path`/api/datev/exports/${id}/${format}`),
}
