/*
 * Checks the form for share links against a stubbed API: its messages, the trimmed request, the
 * guard against a double click, and the clearing when the sheet reopens or its resource changes. A
 * helper opens the sheet and waits for the first load.
 */
import type { ShareLink, ShareResourceType } from '@vandrel/shared/wire/shareLinks'
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { reactive, ref } from 'vue'
import { shareLinksApi } from '@/api/tables/shareLinksApi'
import { useShareLinks } from './useShareLinks'

const ANSWER = { link: { id: 'new', state: 'active' } as ShareLink, path: '/s/secret' }
const send = vi.spyOn(shareLinksApi, 'create')

beforeEach(() => {
  // The spy lives as long as the file, so counted calls and the held-back answer of one test must
  // not reach the next.
  send.mockReset().mockResolvedValue(ANSWER)
  vi.spyOn(shareLinksApi, 'check').mockResolvedValue({ allowed: true, modes: ['upload'] })
  vi.spyOn(shareLinksApi, 'list').mockResolvedValue([])
})

async function opened(resourceType: ShareResourceType) {
  // Reactive, because the composable watches the id and a test changes it later.
  const resource = reactive({ resourceType, resourceId: 'a' })
  const open = ref(true)
  const sheet = useShareLinks(resource, open)
  await flushPromises()
  return { ...sheet, resource, open }
}

it('asks a folder for a name and a password, sends both trimmed and once, and forgets the address', async () => {
  const { form, formError, create, created, open } = await opened('folder')
  form.recipient = '  '
  await create()
  expect(formError.value).toBe('Für wen ist der Link? Ein Name reicht.')
  Object.assign(form, { recipient: ' Hofer ', password: ' Eiche ' })
  await create()
  expect(formError.value).toBe('Das Passwort braucht mindestens 6 Zeichen.')

  // Six letters once trimmed; " Eiche " had seven characters but only five that count.
  form.password = ' Eichen '
  // The second call finds the first still running and returns without sending.
  await Promise.all([create(), create()])
  expect(send).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      mode: 'upload',
      recipientLabel: 'Hofer',
      password: 'Eichen',
      expiresInDays: 7,
    }),
    [], // the links known before
  )
  expect([created.value, form.recipient, form.password]).toEqual([ANSWER, '', ''])

  // Closing clears nothing; the start at the next opening does.
  for (const isOpen of [false, true]) {
    open.value = isOpen
    await flushPromises()
  }
  expect([created.value, form.recipient]).toEqual([null, ''])
})

it('never shows the address of one document under another', async () => {
  const { form, create, created, links, resource } = await opened('document')
  form.recipient = 'Hofer'
  // Holds the answer back until the sheet has moved on to document "b".
  let answer!: (link: typeof ANSWER) => void
  send.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const creating = create()
  resource.resourceId = 'b'
  await flushPromises()
  answer(ANSWER)
  await creating
  expect([created.value, links.value]).toEqual([null, []])
})
