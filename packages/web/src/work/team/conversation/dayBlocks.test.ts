/*
 * Runs threads through the shared list builder and then through the grouping, to check two things:
 * where days and groups are cut, and which groups keep their identity when the thread changes.
 */
import { messageListItems } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { makeMessage } from '@/testing/teamMessages'
import { dayBlocks } from './dayBlocks'

/**
 * Written without a zone, like the dates below, so "Gestern" and "Heute" come out alike in
 * whatever zone the test runs.
 */
const NOW = new Date('2026-03-10T12:00:00')

const thread = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, at) => makeMessage(from + at))
const blocksOf = (messages: ReturnType<typeof thread>, unreadAfterSeq?: number) =>
  messageListItems(messages, { unreadAfterSeq, now: NOW })

it('cuts a thread into its days, and keeps the mark of unread messages with the message below it', () => {
  const messages = [makeMessage(47, { createdAt: '2026-03-09T10:00:00' }), ...thread(48, 49)]
  const blocks = dayBlocks(blocksOf(messages, 47))

  expect(blocks.map(({ label }) => label)).toEqual(['Gestern', 'Heute'])
  expect(blocks[1]!.groups.flatMap(({ rows }) => rows.map(({ key }) => key))).toEqual([
    'unread-48',
    'm48',
    'm49',
  ])
  // 48 opens a new group of 24 numbers (48 to 71). The mark has to take its number from the
  // message below it, or it would stand in a group alone.
  expect(blocks[1]!.groups).toHaveLength(1)
})

it('hands back the groups that a new message, an edit or an older page has not touched', () => {
  const messages = thread(100, 300)
  const before = dayBlocks(blocksOf(messages))[0]!.groups
  const changedAfter = (next: typeof messages) => {
    const after = dayBlocks(blocksOf(next), [{ key: '', label: '', groups: before }])[0]!.groups
    // Compares by identity: a group built anew counts as changed even if its rows are equal.
    return after.filter((group) => !before.includes(group)).flatMap(({ rows }) => rows.map(({ key }) => key))
  }

  expect(changedAfter([...messages])).toEqual([])
  const afterArrival = changedAfter([...messages, makeMessage(301)])
  expect(afterArrival).toContain('m301')
  // 301 falls into the group from 288 to 311, so only the messages from 288 on are drawn again.
  expect(afterArrival.length).toBeLessThan(30)

  const edited = messages.map((message) => (message.seq === 200 ? { ...message, text: 'Neu' } : message))
  expect(changedAfter(edited)).toContain('m200')
  expect(changedAfter(edited)).not.toContain('m100')

  const afterOlderPage = changedAfter([...thread(50, 99), ...messages])
  expect(afterOlderPage).toContain('m50')
  expect(afterOlderPage).not.toContain('m150')
})
