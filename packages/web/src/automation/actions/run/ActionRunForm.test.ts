/*
 * Mounts the form with two voice fields and a faked recorder, to show that a recording understood
 * only at the second try still lands in its own field.
 */
import type { ActionDetail } from '@vandrel/shared/wire/actions'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { startVoiceInput } from '@/pendro/voice/voice'
import { useToast } from '@/stores/toasts'
import ActionRunForm from './ActionRunForm.vue'

vi.mock('@/pendro/voice/voice', () => ({ startVoiceInput: vi.fn(), whisperState: {} }))
// The rest of the module stays real; only the answer to whether dictation is possible is fixed, so
// that it doesn't depend on the test environment.
vi.mock('@/pendro/voice/useVoiceInput', async (original) => ({
  ...(await original<object>()),
  canDictate: () => true,
}))

it('writes what is heard at a second try into the field that it was said for', async () => {
  const inputs = ['ort', 'mangel'].map((key) => ({ key, label: key, kind: 'voice' }))
  const action = { id: 'rapport', inputs, produces: [], prompt: '' } as unknown as ActionDetail
  const wrapper = mount(ActionRunForm, {
    props: { action },
    global: { plugins: [createPinia(), iconPlugin] },
  })
  // The same button starts and stops a recording. The faked recorder is handed out once, so each
  // call brings its own `stop`.
  async function dictate(key: string, stop: () => Promise<unknown>) {
    vi.mocked(startVoiceInput).mockResolvedValueOnce({ mode: 'record', stop, cancel() {} } as never)
    for (const _press of ['start', 'stop']) {
      await wrapper.get(`[data-input=${key}] button`).trigger('click')
      await flushPromises()
    }
  }
  const hearLater = vi
    .fn()
    .mockRejectedValueOnce(new Error('Kein Netz.'))
    .mockResolvedValue({ text: 'Halle 3' })
  await dictate('ort', hearLater)
  await dictate('mangel', async () => ({ text: 'Riss' }))
  // The retry is pressed only after mangel has been filled: text that went to the field used last
  // would replace Riss.
  useToast().toasts.at(-1)!.action!.onClick()
  await flushPromises()
  expect(wrapper.findAll('textarea').map(({ element }) => element.value)).toEqual(['Halle 3', 'Riss'])
})
