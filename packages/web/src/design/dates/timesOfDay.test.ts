/*
 * Checks reading, listing and joining of times of day as HH:MM text.
 */
import { expect, it } from 'vitest'
import {
  joinDateTime,
  minutesToTime,
  nearestSlotIndex,
  parseTimeInput,
  splitDateTime,
  timeSlots,
} from './timesOfDay'

// Of three digits the first is the hour, so 930 is 9:30. Minutes need two digits, which rules out
// 9:5.
it.each([
  ['9', '09:00'],
  ['930', '09:30'],
  ['0930', '09:30'],
  ['1745', '17:45'],
  ['9 Uhr', '09:00'],
  ['17h', '17:00'],
  ['9.30 Uhr', '09:30'],
  ['9 , 05', '09:05'],
  ['jetzt', '14:07'],
  ['9:5', null],
  ['24:00', null],
  ['2400', null],
  ['uhr', null],
  ['', null],
])('reads the time %j as %s', (typed, expected) => {
  expect(parseTimeInput(typed, new Date(2026, 2, 1, 14, 7))).toBe(expected)
})

it('wraps minutes into one day', () => {
  // -15 wraps to 1425 minutes, which is 23:45; 570.4 is rounded to 570 first.
  expect([-15, 1440, 570.4].map(minutesToTime)).toEqual(['23:45', '00:00', '09:30'])
})

it('lists the slots on the grid within the bounds', () => {
  expect(timeSlots()).toHaveLength(96)
  expect(timeSlots(15, '09:10', '09:45')).toEqual(['09:15', '09:30', '09:45'])
  expect(timeSlots(60, '08:30', '12:00')).toEqual(['09:00', '10:00', '11:00', '12:00'])
  // A step is held between 1 and 720 minutes: 1000 becomes 720 and leaves two slots, 0 becomes 1.
  expect(timeSlots(1000)).toEqual(['00:00', '12:00'])
  expect(timeSlots(0, '09:00', '09:02')).toHaveLength(3)
  expect(timeSlots(15, '12:00', '11:00')).toEqual([])
})

it('finds the nearest slot, the earlier of two', () => {
  expect(nearestSlotIndex(['09:00', '09:30'], '09:15')).toBe(0)
  expect(nearestSlotIndex(['09:00', '09:30'], '09:16')).toBe(1)
  // A text that is no time gives NaN distances, which are never smaller, so the first slot stays.
  expect(nearestSlotIndex(['09:00', '09:30'], 'bald')).toBe(0)
  expect(nearestSlotIndex([], '09:00')).toBe(-1)
})

it('splits and joins a day with its time', () => {
  expect(splitDateTime('2026-10-17T09:30:00')).toEqual({ date: '2026-10-17', time: '09:30' })
  // Day and time are judged apart; here neither holds.
  expect(splitDateTime('2026-02-30T9:30')).toEqual({ date: '', time: '' })
  expect(joinDateTime('2026-10-17', '09:30')).toBe('2026-10-17T09:30')
  expect(joinDateTime('2026-10-17', '9:30')).toBe('')
})
