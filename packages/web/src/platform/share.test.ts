/*
 * Drives sharing and saving through stubbed globals, and checks which outcome the caller gets:
 * shared, cancelled, downloaded or a thrown error. The browser tests use the module imported at
 * the top, while the shell test loads a fresh one after its stubs are in place. Globals and timers
 * are put back after each test.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { saveFile, shareFile } from './share'

const file = new File(['x'], 'Rechnung.pdf')

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it('opens the share sheet within the tap, and tells a dismissal from a failure', async () => {
  const share = vi.fn().mockResolvedValueOnce(undefined)
  vi.stubGlobal('navigator', { share, canShare: () => true })
  const sharing = shareFile(file, { title: 'Rechnung' })
  // Checked before anything is awaited: the sheet must be asked for in the same turn as the tap.
  expect(share).toHaveBeenCalledWith({ title: 'Rechnung', files: [file] })
  expect(await sharing).toBe('shared')

  share.mockRejectedValueOnce(new DOMException('', 'AbortError'))
  expect(await shareFile(file)).toBe('cancelled')
  share.mockRejectedValueOnce(new DOMException('verboten', 'NotAllowedError'))
  await expect(shareFile(file)).rejects.toThrow('verboten')
})

it('saves a file that the device will not share, and lets go of it ten seconds later', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', { share: vi.fn(), canShare: () => false })
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:1')
  const revoke = vi.spyOn(URL, 'revokeObjectURL').mockReturnValue()
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()

  expect(await shareFile(file)).toBe('downloaded')
  // The mock keeps the link itself, so this sees its state after the call: it has already left the
  // page.
  expect(click.mock.contexts).toMatchObject([{ download: 'Rechnung.pdf', isConnected: false }])
  expect(revoke).not.toHaveBeenCalled()
  vi.advanceTimersByTime(10_000)
  expect(revoke).toHaveBeenCalledWith('blob:1')
})

it.each([
  ['in the share sheet of a phone', true, 'shared'],
  ['as a download on a computer, whose share sheet can save nothing', false, 'downloaded'],
])('saves the only copy of a file %s', async (_where, matches, outcome) => {
  vi.stubGlobal('matchMedia', () => ({ matches }))
  vi.stubGlobal('navigator', { share: async () => {}, canShare: () => true })
  expect(await saveFile(file)).toBe(outcome)
})

it('hands a file to the sheet of the phone shell, whole and under its name, also for a download', async () => {
  // The module must load anew, after the stubs, to take the path of the shell.
  vi.resetModules()
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true })
  const written = new Map<string, Uint8Array>()
  // Serves writing and appending alike, so the pieces join up in the order they arrive.
  const write = async ({ path, data }: { path: string; data: string }) => {
    written.set(path, Buffer.concat([written.get(path) ?? new Uint8Array(), Buffer.from(data, 'base64')]))
    return { uri: `file:///cache/${path}` }
  }
  vi.doMock('@capacitor/filesystem', () => ({
    Directory: { Cache: 'CACHE' },
    Filesystem: { writeFile: write, appendFile: write, rmdir: () => Promise.reject(new Error('no folder')) },
  }))
  const share = vi.fn(async () => ({ activityType: 'mail' }))
  vi.doMock('@capacitor/share', () => ({ Share: { share } }))
  const shell = await import('./share')

  // One piece holds 786,432 bytes, so this file takes two, the second of 113,568. The pattern
  // repeats every 251 bytes, which doesn't divide the piece size, so swapped or shifted pieces
  // would show.
  const bytes = new Uint8Array(900_000).map((_, index) => index % 251)
  const scan = new File([bytes], 'Müller 3/2026 #7.pdf')
  expect(shell.canSystemShare()).toBe(true)
  expect(await shell.shareFile(scan, { title: 'Rechnung' })).toBe('shared')
  const path = 'handed-out/Müller 3_2026 _7.pdf'
  expect(share).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Rechnung', files: [`file:///cache/${path}`] }),
  )
  expect(Buffer.compare(written.get(path)!, bytes)).toBe(0)

  shell.downloadBlob(new Blob(['x']), 'Liste.csv')
  // `downloadBlob` returns no promise, so the test has to wait for the second call.
  await vi.waitFor(() => expect(share).toHaveBeenCalledTimes(2))
  expect(Buffer.from(written.get('handed-out/Liste.csv')!).toString()).toBe('x')

  // Only the word "cancel" in the message marks this plain error as a dismissal.
  share.mockRejectedValueOnce(new Error('Share canceled'))
  expect(await shell.saveFile(file)).toBe('cancelled')
})
