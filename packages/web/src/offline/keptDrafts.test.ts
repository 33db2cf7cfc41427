/*
 * Plays several windows in one page: each `keptDrafts` or `keptByPlace` call has its own window
 * id, while database and fake locks are shared. Signing in ends the session before, which frees
 * the drafts for other windows.
 */
import 'fake-indexeddb/auto'
import { afterEach, expect, it, vi } from 'vitest'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { fakeLocks } from '@/testing/fakeLocks'
import { copyFiles, keptByPlace, keptDrafts } from './keptDrafts'

const signIn = (userId: string) => {
  beginNextSession()
  setSessionOwner({ userId, tenantId: 'firm' })
}
afterEach(() => {
  setSessionOwner(null)
  vi.unstubAllGlobals()
})

it('gives back what was not sent: once, to its writer, and not while another window has it', async () => {
  vi.stubGlobal('navigator', { locks: fakeLocks() })
  const [one, other] = [keptDrafts<string>('drafts'), keptDrafts<string>('drafts')]
  const leftFor = async ({ takeLeft }: typeof one) => {
    const left: string[] = []
    await takeLeft((drafts) => void left.push(...drafts))
    return left
  }

  signIn('miriam')
  one.keep(['Riss im Putz'])
  // `one` still holds the lock on its record, so `other` has to pass it by.
  expect(await leftFor(other)).toEqual([])
  signIn('jonas')
  expect(await leftFor(other)).toEqual([])
  signIn('miriam')
  // The new session let go of the lock. `other` takes the draft and its record is deleted, so
  // nothing is left for `one`.
  expect([await leftFor(other), await leftFor(one)]).toEqual([['Riss im Putz'], []])
})

it('brings back the newest of what two windows have begun in one place, and then the other', async () => {
  vi.stubGlobal('navigator', { locks: fakeLocks() })
  const [later, ...windows] = [1, 2, 3].map(() => keptByPlace<string>('places'))
  signIn('miriam')
  // The first window's draft is dated 2, the second's 1, so "new" is the newer although it was
  // written first.
  vi.spyOn(Date, 'now').mockReturnValueOnce(2).mockReturnValueOnce(1)
  windows.forEach(({ put }, at) => put('form', ['new', 'old'][at]!))
  await later!.restore()
  expect(later!.get('form')).toBeNull()
  signIn('miriam')

  await later!.restore()
  // "old" was given back because its place was taken, and waits in its record until `forget` frees
  // the place.
  expect(later!.get('form')).toBe('new')
  later!.forget('form')
  await later!.restore()
  expect(later!.get('form')).toBe('old')
})

it('copies the files in a record, and leaves one that cannot be read', async () => {
  const photo = new File(['photo'], 'Riss.jpg', { type: 'image/jpeg', lastModified: 7 })
  const lost = new Blob()
  lost.arrayBuffer = () => Promise.reject(new DOMException('', 'NotFoundError'))
  const { drafts } = await copyFiles({ drafts: [{ photo }, { photo: lost }] })

  // `includes` compares by identity: false means the photo was replaced by a copy, true that the
  // unreadable one is still the same object.
  expect(drafts.map((draft) => [photo, lost].includes(draft.photo))).toEqual([false, true])
  expect(drafts[0]!.photo).toMatchObject({ name: 'Riss.jpg', type: 'image/jpeg', lastModified: 7, size: 5 })
})
