/*
 * Checks the form templates for slips that the type checker lets through. The forms are gathered
 * from whatever the five modules export, so a new one is tested without being listed, but the
 * expected count has to be raised with it. A constant that is no form can't be exported from those
 * modules without failing here.
 */
import { describe, expect, it } from 'vitest'
import type { FormField, FormTemplate } from './formTemplates'
import * as householdForms from './householdForms'
import * as schoolForms from './schoolForms'
import * as siteForms from './siteForms'
import * as staffForms from './staffForms'
import * as upkeepForms from './upkeepForms'

const FORMS: FormTemplate[] = [staffForms, siteForms, upkeepForms, schoolForms, householdForms].flatMap(
  (forms) => Object.values(forms),
)

const keysOf = (fields: readonly FormField[]) => fields.map(({ key }) => key)

it('tells every form apart by its title', () => {
  expect(FORMS).toHaveLength(25)
  expect(new Set(FORMS.map(({ title }) => title)).size).toBe(FORMS.length)
})

describe.each(FORMS)('$title', ({ fields }) => {
  it('tells fields and columns apart by their keys', () => {
    // Keys need to differ only among siblings: the daywork report has a field `stunden` with a
    // column `stunden`.
    for (const siblings of [fields, ...fields.flatMap(({ columns }) => (columns ? [columns] : []))]) {
      expect(new Set(keysOf(siblings)).size).toBe(siblings.length)
    }
  })

  it('reckons with fields that it has, and shows fields by them', () => {
    const known = fields.flatMap(({ key, columns = [] }) => [
      key,
      ...keysOf(columns).map((own) => `${key}.${own}`),
    ])
    // "sum(stunden.stunden)" is cut down to "stunden.stunden", the form in which `known` lists
    // columns.
    const used = fields.flatMap(({ computed, showIf }) => [
      ...(computed?.replace(/^\w+\(|\)$/g, '').split(',') ?? []),
      ...(showIf ? [showIf.field] : []),
    ])
    expect(known).toEqual(expect.arrayContaining(used))
  })

  it('offers choices in every select and columns in all rows', () => {
    for (const { type, options = [], columns = [] } of fields) {
      expect(options.length > 0).toBe(type === 'select')
      expect(columns.length > 0).toBe(type === 'rows')
    }
  })
})
