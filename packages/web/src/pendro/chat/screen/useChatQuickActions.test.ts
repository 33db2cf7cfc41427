/*
 * Checks that a photo outlives the failure of its action: handOverFiles releases the saved file in
 * any case, and it is then uploaded on its own.
 */
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import { expect, it, vi } from 'vitest'
import { chatScene, refusal } from '@/testing/chatScene'
import { useChatQuickActions } from './useChatQuickActions'

it('files the photo of an action that the server refuses', async () => {
  const { server, toasts } = await chatScene()
  server.answers['POST /api/actions/x/run'] = () => refusal(500)
  const action = { id: 'x', title: 'Beleg ablegen' } as LibraryAction
  await useChatQuickActions().runAction(action, {}, [new File(['a'], 'a')])

  // The upload may come after runAction has returned, so the test polls for it.
  await vi.waitFor(() => expect(server.uploads).toMatchObject([{ name: 'a', fields: { source: 'camera' } }]))
  expect([toasts(), server.asked]).toEqual([
    ['Die Datei lege ich trotzdem ab.', 'Das geht gerade nicht.'],
    [],
  ])
})
