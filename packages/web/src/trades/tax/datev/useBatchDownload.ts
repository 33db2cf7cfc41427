import type { DatevExport } from '@vandrel/shared/wire/datev'
import { datevApi } from '@/api/tables/datevApi'
import { useAction } from '@/design/states/useAction'
import { downloadBlob } from '@/platform/share'

/** Saves a batch: with its papers, or the list of bookings alone. */
export function useBatchDownload() {
  const { run } = useAction(async ({ id, period, fileName }: DatevExport, format: 'zip' | 'csv') =>
    downloadBlob(await datevApi.download(id, format), format === 'zip' ? `DATEV_${period}.zip` : fileName),
  )
  return run
}
