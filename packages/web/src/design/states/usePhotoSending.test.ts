/*
 * Checks what becomes of a photo whose sending fails: it is offered again in a toast, thrown away
 * on request, or brought to its record or filed in a later session. `send` is a mock with scripted
 * failures, and pressing the toast's action starts the next try. The later tests play a closed
 * page by signing in anew and calling `fileLeftPhotos`, then count the calls that reach the mocked
 * stores and APIs. Toasts and held photos outlast a single test, so what one leaves behind can
 * show up in the next.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { absencesApi } from '@/api/tables/absencesApi'
import { bauApi } from '@/api/tables/bauApi'
import { craftsmanOrdersApi } from '@/api/tables/hvApi'
import { inventoryApi } from '@/api/tables/inventoryApi'
import EToastHost from '@/design/feedback/EToastHost.vue'
import { acceptConfirm, cancelConfirm } from '@/stores/confirm'
import { useOfflineStore } from '@/stores/offline'
import { useToast } from '@/stores/toasts'
import { fileLeftPhotos, waitingPhotos } from '@/stores/uploads/photosAtHand'
import { lateAnswer } from '@/testing/lateAnswer'
import { usePhotoSending } from './usePhotoSending'

const { toasts, dismiss } = useToast()
const TAKEN_AT = '2026-12-27T16:00:00.000Z'
/**
 * The file's `lastModified` is what the filed photo must later carry as `capturedAt`.
 */
const photoOf = (name: string) => new File([name], `${name}.jpg`, { lastModified: Date.parse(TAKEN_AT) })
const [crack, door] = [photoOf('crack'), photoOf('door')]
const noLine = () => Promise.reject(new ApiError(0, 'network', 'Kein Netz.'))
/**
 * Dismisses before it acts. A toast that still stood would count as the earlier one, and a photo
 * that fails again would be added to a list that already holds it.
 */
function pressToast() {
  const { id, action } = toasts.at(-1)!
  dismiss(id)
  action!.onClick()
}

beforeEach(() => setActivePinia(createPinia()))

it('keeps a photo at hand until it is sent, also while another one is on its way', async () => {
  const send = vi.fn((_photo: File) => Promise.resolve())
  // Two failures are needed for one run, as a call without an answer is repeated at once before
  // the toast comes up.
  send.mockImplementationOnce(noLine).mockImplementationOnce(noLine)
  const { run } = usePhotoSending(send, { unsent: 'Noch nicht gesendet.' })
  await run(crack)
  expect(toasts.at(-1)).toMatchObject({ text: 'Noch nicht gesendet.', duration: 0 })

  const { promise, give } = lateAnswer<void>()
  send.mockReturnValueOnce(promise)
  const other = run(door)
  // `door` is still being sent, so the press sends nothing and offers `crack` again at once. Only
  // the press after `give()` makes the fourth call.
  pressToast()
  expect(toasts).toHaveLength(1)
  give()
  await other
  pressToast()
  await flushPromises()
  expect(send.mock.calls.flat()).toEqual([crack, crack, door, crack])
  expect(toasts).toEqual([])
})

it('calls no photo unsent that may have arrived: the server is asked once more', async () => {
  const send = vi.fn((_photo: File) => Promise.resolve()).mockImplementationOnce(noLine)
  await usePhotoSending(send).run(crack)
  expect([send.mock.calls.flat(), toasts]).toEqual([[crack, crack], []])
})

it('loses no photo to a server that fails for a while, nor to a record that is gone', async () => {
  const send = vi.fn((_photo: File) => Promise.resolve())
  // A 500 is an answer, so there is no second call at once: the two calls expected below are the
  // run itself and the press on the toast.
  send.mockRejectedValueOnce(new ApiError(500, 'internal', 'Etwas ist schiefgelaufen.'))
  await usePhotoSending(send).run(crack)
  pressToast()
  await vi.waitFor(() => expect(send.mock.calls.flat()).toEqual([crack, crack]))

  const capture = vi.spyOn(useOfflineStore(), 'enqueue').mockResolvedValue('id')
  vi.spyOn(useOfflineStore(), 'uploadQueued').mockImplementation(noLine)
  const gone = () => Promise.reject(new ApiError(404, 'not_found', 'Das gibt es nicht mehr.'))
  vi.spyOn(bauApi, 'defectPhoto').mockImplementation(gone)
  await usePhotoSending(gone, { placeOf: () => ({ caseId: 'house', defectId: 'window' }) }).run(door)
  // The photo goes to the queue once, with the case from its place. It is then no longer held,
  // while the failure itself still reaches the user as a toast.
  expect(capture.mock.calls).toMatchObject([[{ fileName: 'door.jpg', fields: { caseId: 'house' } }]])
  expect([await waitingPhotos(), toasts.some(({ text }) => text === 'Das gibt es nicht mehr.')]).toEqual([
    [],
    true,
  ])
  // Walks over a copy, since dismissing takes entries out of the list, and leaves no toast for the
  // tests that follow.
  for (const { id } of [...toasts]) dismiss(id)
})

it('gathers the photos of several records, none of which would find room for a toast', async () => {
  const line = { isDown: true }
  const sent: File[] = []
  const send = async (photo: File) => {
    if (line.isDown) return noLine()
    sent.push(photo)
  }
  const photos = ['crack', 'door', 'tile', 'sill'].map(photoOf)
  // Each photo gets a `usePhotoSending` of its own, as on separate records. They still end in one
  // toast, because the list of waiting photos belongs to the module and not to the single use.
  for (const photo of photos) await usePhotoSending(send).run(photo)
  expect(toasts.map(({ text }) => text)).toEqual(['4 Fotos sind noch nicht gesendet.'])
  pressToast()
  // The photos are tried one after the other and each failure adds one to a new toast, so the
  // count climbs from one to four again. Waiting for four makes sure that the whole round is over
  // before the line comes back.
  await vi.waitFor(() => expect(toasts.at(-1)?.text).toMatch('4 Fotos')) // still no line
  line.isDown = false
  pressToast()
  await vi.waitFor(() => expect(sent).toEqual(photos))
})

it('throws a photo away only after a question: a press on the words may mean the button beside them', async () => {
  // The host has to be in the document, as the words are looked up there and pressed like a user
  // would.
  const host = mount(EToastHost, { attachTo: document.body })
  await usePhotoSending(noLine).run(crack)
  await flushPromises()
  const pressWords = () => document.querySelector<HTMLElement>('.e-toast__text')!.click()
  pressWords()
  cancelConfirm()
  await flushPromises()
  expect(toasts).toHaveLength(1)
  pressWords()
  await acceptConfirm()
  await flushPromises()
  expect(toasts).toEqual([])
  host.unmount()
})

function signIn(userId: string) {
  beginNextSession()
  setSessionOwner({ userId, tenantId: 'firm' })
}

it('files a photo that still waited when its taker signed out, but none that was sent or thrown away', async () => {
  const capture = vi.spyOn(useOfflineStore(), 'enqueue').mockResolvedValue('id')
  vi.spyOn(useOfflineStore(), 'uploadQueued').mockRejectedValue(new ApiError(0, 'network', 'Kein Netz.'))
  signIn('miriam')
  await usePhotoSending(noLine).run(photoOf('sill'))
  // Calls the toast's discard directly, without the question that the host asks first.
  toasts.at(-1)!.onDiscard!()
  await usePhotoSending(async () => {}).run(door)
  await usePhotoSending(noLine, { placeOf: () => ({ caseId: 'house' }) }).run(crack)
  // The three rounds together may file one photo: somebody else's session comes first, and the
  // taker's second return must find nothing left.
  for (const userId of ['jonas', 'miriam', 'miriam']) {
    signIn(userId)
    await fileLeftPhotos()
  }
  const fields = { caseId: 'house', capturedAt: TAKEN_AT }
  // Matching an array also compares its length, so `sill`, which was thrown away, and `door`,
  // which was sent, would fail this if they were filed.
  expect(capture.mock.calls).toMatchObject([[{ fileName: 'crack.jpg', fields }]])
})

it('brings a certificate that a closed page has left to its sickness as soon as there is a line, and nowhere else', async () => {
  const capture = vi.spyOn(useOfflineStore(), 'enqueue').mockResolvedValue('id')
  // The first upload gets no answer and any later one succeeds. Four sign-ins may thus lead to two
  // calls: after the success nothing is left to bring.
  const upload = vi
    .spyOn(absencesApi, 'uploadCertificate')
    .mockImplementationOnce(noLine)
    .mockResolvedValue({})
  signIn('jonas')
  await usePhotoSending(noLine, { placeOf: () => ({ absenceId: 'flu' }) }).run(crack)
  for (const userId of ['miriam', 'jonas', 'jonas', 'jonas']) {
    signIn(userId)
    await fileLeftPhotos()
  }
  expect(upload.mock.calls).toMatchObject([
    ['flu', { name: crack.name }],
    ['flu', { name: crack.name }],
  ])
  expect(capture).not.toHaveBeenCalled()
})

/**
 * The shape that the three APIs are brought to, with the record first and the photo second, so
 * that one scripted mock serves every case.
 */
type TakePhoto = (record: unknown, photo: File) => Promise<never>

it.each([
  {
    name: 'craftsman’s order',
    place: { orderId: 'window' },
    taking: (add: TakePhoto) => vi.spyOn(craftsmanOrdersApi, 'addPhoto').mockImplementation(add),
  },
  {
    name: 'defect',
    place: { defectId: 'window' },
    // Wrapped because the photo parameter of `defectPhoto` needs a cast before it fits
    // `TakePhoto`.
    taking: (add: TakePhoto) =>
      vi.spyOn(bauApi, 'defectPhoto').mockImplementation((id, photo) => add(id, photo as File)),
  },
  {
    name: 'thing of the inventory',
    place: { item: { id: 'window', name: 'Fenster' } },
    taking: (add: TakePhoto) => vi.spyOn(inventoryApi, 'setPhoto').mockImplementation(add),
  },
])(
  'brings photos that a closed page has left to their $name, and files them when that is gone',
  async ({ place, taking }) => {
    const capture = vi.spyOn(useOfflineStore(), 'enqueue').mockResolvedValue('id')
    vi.spyOn(useOfflineStore(), 'uploadQueued').mockImplementation(noLine)
    // The answers are used up in order: `crack` gets none, `door` arrives, and the second try for
    // `crack` meets a 404, after which it is filed. One photo's failure must not keep the next
    // from its turn.
    const add = vi
      .fn<TakePhoto>()
      .mockImplementationOnce(noLine)
      .mockResolvedValueOnce({} as never)
      .mockRejectedValueOnce(new ApiError(404, 'not_found', 'Das gibt es nicht mehr.'))
    taking(add)
    signIn('jonas')
    // Sends through `noLine` and not through `add`, so the calls counted below come from
    // `fileLeftPhotos` alone.
    await usePhotoSending(noLine, { placeOf: () => place }).run([crack, door])
    for (const userId of ['miriam', 'jonas', 'jonas', 'jonas']) {
      signIn(userId)
      await fileLeftPhotos()
    }
    const names = add.mock.calls.map(([record, { name }]) => [record, name])
    // The first value of the place is what the API is given: the id `window`, or for the inventory
    // the whole item.
    expect(names).toEqual(['crack', 'door', 'crack'].map((name) => [Object.values(place)[0], `${name}.jpg`]))
    expect(capture.mock.calls).toMatchObject([[{ fileName: 'crack.jpg' }]])
  },
)
