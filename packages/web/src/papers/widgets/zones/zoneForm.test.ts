/*
 * Checks the way of a zone from storage into the form and back into a request, and the options for
 * mail folders and workflows. The cases centre on what must survive unseen, what is cut or
 * dropped, and which keys a request leaves out.
 */
import type { ZoneRule } from '@vandrel/shared/wire/folders'
import { describe, expect, it } from 'vitest'
import { filingZone } from '@/testing/folders'
import { outlookFolderOptions, workflowOptions } from './useZoneSources'
import {
  isUnfinishedRule,
  rowFromRule,
  ruleFromRow,
  zoneForm,
  zoneInputFrom,
  type ZoneRuleRow,
} from './zoneForm'

/**
 * An empty row with only the named inputs filled in.
 */
const row = (typed: Partial<ZoneRuleRow>) => ({ ...rowFromRule(), ...typed })

describe('a rule', () => {
  const stored: ZoneRule = {
    if: { docTypes: ['rechnung', 'mahnung'], minAmount: 99.5 },
    then: { fields: { kostenstelle: '7' }, approval: { role: 'owner', minAmount: 1000 }, workflowId: 'w' },
  }

  it('keeps what the editor has no input for, until another type is chosen', () => {
    // The row shows just "rechnung", yet "mahnung" and the field "kostenstelle" come back, and
    // 99.5 survives its way through text.
    expect(ruleFromRow(rowFromRule(stored))).toEqual(stored)
    expect(ruleFromRow({ ...rowFromRule(stored), docType: 'angebot' })?.if.docTypes).toEqual(['angebot'])
  })

  // An untouched row is merely empty. An amount of "viel" is typed but unreadable, and a role
  // alone has no condition; with a document type the rule is complete.
  it.each<[Partial<ZoneRuleRow>, boolean]>([
    [{}, false],
    [{ min: 'viel' }, true],
    [{ approvalRole: 'owner' }, true],
    [{ approvalRole: 'owner', docType: 'rechnung' }, false],
  ])('with %o is unfinished: %s', (typed, isUnfinished) => {
    expect(isUnfinishedRule(row(typed))).toBe(isUnfinished)
  })

  it('gives at most ten tags', () => {
    // Fifteen tags go in. The text supplies the condition, without which the whole rule would be
    // null.
    expect(ruleFromRow(row({ text: 'x', tags: [...'abcdefghijklmno'].join() }))?.then.tags).toHaveLength(10)
  })
})

describe('what is saved', () => {
  it('names no folder for the inbox, and leaves a connection alone that could not be read', () => {
    // An inbox sends no folderId, a missing mailbox no outlookFolderId, and an existing zone no
    // caseId. The stored "o1" is therefore not overwritten.
    const zone = filingZone('Eingang', { isInbox: true, outlookFolderId: 'o1' })
    const input = zoneInputFrom(zoneForm(zone), { zone, hasMailbox: false, caseId: 'case' })
    expect(Object.keys(input)).toEqual(['name', 'icon', 'color', 'presets', 'rules'])
  })

  it('drops empty rows, and lets the last value of a field win', () => {
    // " Halle 3 " is trimmed and replaces "Halle 1" under the same key; the row without a key and
    // the one with a blank value go.
    const presets = [
      { key: 'ort', value: 'Halle 1' },
      { key: 'ort', value: ' Halle 3 ' },
      { key: '', value: 'x' },
      { key: 'leer', value: ' ' },
    ]
    const form = { ...zoneForm(null), presets, rules: [row({})] }
    const input = zoneInputFrom(form, { zone: null, hasMailbox: true, caseId: 'case' })
    expect(input).toMatchObject({ rules: [], folderId: null, outlookFolderId: null, caseId: 'case' })
    expect(input.presets).toEqual({ ort: 'Halle 3' })
  })
})

it('offers the mail folders worth filing, and the connected one even when it is gone', () => {
  // The inbox gets its German label, the junk folder is left out, and "gone" matches neither, so
  // it is added at the end.
  const folders = (['inbox', 'junkemail'] as const).map((id) => ({ id, name: id, wellKnown: id, unread: 0 }))
  expect(outlookFolderOptions(folders, 'gone').map(({ label }) => label)).toEqual([
    'Kein Outlook-Ordner',
    'Posteingang',
    'Bisher verbundener Ordner',
  ])
})

it('offers the workflows that are switched on first', () => {
  // "Ablegen" would be first by name but is switched off. "Ändern" stands before "Zahlen" because
  // the names are compared as German.
  const workflows = ['Zahlen', 'Ablegen', 'Ändern'].map((name) => ({
    id: name,
    name,
    enabled: name !== 'Ablegen',
  }))
  expect(workflowOptions(workflows).map(({ label }) => label)).toEqual([
    'Kein Ablauf',
    'Ändern',
    'Zahlen',
    'Ablegen (aus)',
  ])
})
