/*
 * Keeps track of when devices and vehicles are due for a check, each with a reminder among the
 * deadlines. An inspection form, a ticked deadline and a new interval all end in `changeDevice`,
 * which writes the row and then its deadline. A `nextDue` equal to `checkedOn` means that the last
 * check wasn't passed: `noteInspection` sets it so, and both `followCheck` and the patch route
 * leave such a date alone.
 */
import { normalizeSearchText, todayIso, type FormValues } from '@vandrel/shared'
import type { BauDevice } from '@vandrel/shared/wire/construction'
import { firmTable, staff, together, type Firm } from '../core/session'
import type { Api } from '../core/subject'
import { deadlines, type StoredDeadline } from '../deadlines/deadlines'
import { readInput } from '../http/input'
import { invalid } from '../http/refusal'
import { keepDeadline, monthsAfter } from './contract'

interface StoredDevice extends Omit<BauDevice, 'overdue'> {
  checkedOn: string
  deadlineId: string | null
  /** Ticked off last, and followed by the present one. */
  doneDeadlineId?: string
}

export const devices = firmTable<StoredDevice>('siteDevices', {
  missing: 'Dieses Gerät gibt es nicht mehr.',
  visibleTo: staff,
})

/** Where the firm has set no interval of its own. */
const USUAL_MONTHS = 12
/**
 * Matched by the exact wording of the form; other kinds of check get the usual interval.
 */
const MONTHS_BY_CHECK = new Map([
  ['TÜV / HU', 24],
  ['Sichtprüfung', 6],
])
const LONGEST_INTERVAL = 120
/** Results after which a device is due again at once. */
const NOT_PASSED = ['Mängel – offen', 'Gesperrt']

const describeDevice = ({
  checkedOn: _checkedOn,
  deadlineId: _deadlineId,
  doneDeadlineId: _doneDeadlineId,
  ...device
}: StoredDevice): BauDevice => ({
  ...device,
  overdue: device.nextDue !== null && device.nextDue < todayIso(),
})

/**
 * Anything but a string becomes empty text, so the values read with it below are never undefined.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

/** The car "HN-TK 210" is also "hn tk210". */
const plain = (text: string) => normalizeSearchText(text).replaceAll(' ', '')

/** Takes up what the form "Geräte- und Fahrzeugprüfung" says: the device, and when it is due again. */
export function noteInspection(firm: Firm, values: FormValues): StoredDevice {
  const [name, checkKind, checkedOn] = [values.geraet, values.pruefart, values.pruefdatum].map(textOf)
  const ident = textOf(values.kennzeichen) || null
  // A device is kept once per kind of check, so the same van can have two rows with separate due
  // days.
  const alike = devices(firm).list((one) => one.checkKind === checkKind)
  // The ident decides first. The name counts only where one side has no ident, so two vans called
  // "Transporter" with different plates stay apart, while a form without a plate still finds one
  // by its name.
  const known =
    alike.find((one) => ident && one.ident && plain(one.ident) === plain(ident)) ??
    alike.find((one) => !(ident && one.ident) && plain(one.name) === plain(name!))
  // An interval already stored for the device goes before the table, so one set through the patch
  // route survives the next inspection.
  const intervalMonths = known?.intervalMonths ?? MONTHS_BY_CHECK.get(checkKind!) ?? USUAL_MONTHS
  const hasFailed = NOT_PASSED.includes(textOf(values.ergebnis))
  // A date entered in the form wins. Otherwise a failed check is due on the very day it was made.
  const nextDue =
    textOf(values.naechste_pruefung) || (hasFailed ? checkedOn! : monthsAfter(checkedOn!, intervalMonths))
  const details = {
    name: name!,
    ident: known?.ident ?? ident,
    checkKind: checkKind!,
    checkedOn: checkedOn!,
    intervalMonths,
    nextDue,
  }
  return together(firm, () => {
    // A new row starts without a deadline; `changeDevice` then adds it, just as it updates that of
    // a known device.
    const { id } = known ?? devices(firm).add({ ...details, deadlineId: null })
    return changeDevice(firm, id, details)
  })
}

function changeDevice(firm: Firm, id: string, changes: Partial<StoredDevice>): StoredDevice {
  const device = devices(firm).patch(id, changes)
  // Built from the patched row, so the title and the day are the new ones. The status is set to
  // open each time: if the deadline of a failed check was ticked off, entering a new check opens
  // it again.
  const deadlineId = keepDeadline(firm, device.deadlineId, {
    title: `${device.checkKind}: ${device.name}`.slice(0, 200),
    caseId: null,
    kind: 'reminder',
    dueDate: device.nextDue,
    status: 'open',
  })
  return devices(firm).patch(id, { deadlineId })
}

/** Whoever ticks a check off has had it done: the next one follows, and goes again once the tick is taken back. */
export function followCheck(firm: Firm, { id, dueDate, status }: StoredDeadline) {
  const [done] = status === 'done' ? devices(firm).where('deadlineId', id) : []
  // With `deadlineId` null, `keepDeadline` adds a new deadline and leaves the ticked one as it is.
  // Its id is remembered so that the step can be undone. The next day counts from today, not from
  // the old due day.
  if (done && done.nextDue !== done.checkedOn)
    // else it hasn't passed, and stays due until a new check is entered
    changeDevice(firm, done.id, {
      deadlineId: null,
      doneDeadlineId: id,
      nextDue: monthsAfter(todayIso(), done.intervalMonths),
    })
  // Only the deadline ticked last is remembered, so reopening an earlier one changes nothing.
  const [reopened] = status === 'open' ? devices(firm).where('doneDeadlineId', id) : []
  if (!reopened) return
  // If A was ticked and B followed, reopening A removes B first; otherwise B would remain with no
  // device pointing to it. The device then takes A and its due day back, and forgets A as done, so
  // that the same step isn't taken twice.
  if (reopened.deadlineId) deadlines(firm).remove(reopened.deadlineId)
  changeDevice(firm, reopened.id, { deadlineId: id, doneDeadlineId: undefined, nextDue: dueDate })
}

export function deviceRoutes(api: Api) {
  api.get('/bau/devices', (c) => {
    // "9" sorts behind the ISO dates in use, which puts devices without a due day last.
    const byDueDay = (a: StoredDevice, b: StoredDevice) => (a.nextDue ?? '9').localeCompare(b.nextDue ?? '9')
    return c.json({ items: devices(c.var.session).list().toSorted(byDueDay).map(describeDevice) })
  })

  api.patch('/bau/devices/:id', async (c) => {
    const { session } = c.var
    const { id, checkedOn, nextDue: before } = devices(session).require(c.req.param('id'))
    const { intervalMonths } = (await readInput(c)).values
    if (
      typeof intervalMonths !== 'number' ||
      !Number.isInteger(intervalMonths) ||
      intervalMonths < 1 ||
      intervalMonths > LONGEST_INTERVAL
    )
      throw invalid('intervalMonths', 'Bitte 1 bis 120 Monate.')
    // A new interval counts from the last check, not from today: 6 months after a check in January
    // is July, even if that has already passed.
    const nextDue = before === checkedOn ? before : monthsAfter(checkedOn, intervalMonths) // not passed
    const device = together(session, () => changeDevice(session, id, { intervalMonths, nextDue }))
    return c.json({ device: describeDevice(device) })
  })
}
