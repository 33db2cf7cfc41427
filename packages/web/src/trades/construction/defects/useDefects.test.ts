import type { BauDefect } from '@vandrel/shared/wire/construction'
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { noteOvertaken } from '@/api/changes'
import { bauApi } from '@/api/tables/bauApi'
import { useDefects } from './useDefects'

it('shows a defect as fixed once the server speaks again, though the answer to the step got lost', async () => {
  let status: BauDefect['status'] = 'open'
  vi.spyOn(bauApi, 'defects').mockImplementation(() =>
    Promise.resolve({ items: [{ id: 'socket', status } as BauDefect] }),
  )
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { defects } = scope.run(() => useDefects(() => 'site'))!
  await vi.waitUntil(() => defects.value)

  status = 'fixed'
  noteOvertaken('/api/bau/defects/socket')
  await vi.waitFor(() => expect(defects.value).toMatchObject([{ status: 'fixed' }]))
})
