/*
 * Checks the folder builders in two ways: rules that hold for every export of the module, and
 * single cases for the options of some builders. The general part takes its list from the module
 * namespace, so a new builder is covered as soon as it is exported. It calls each builder without
 * arguments, which means that all parameters have to stay optional and that columns depending on
 * an option are only seen by the single cases.
 */
import { describe, expect, it } from 'vitest'
import { DOC_TYPES } from '../documents/documentTypes'
import { FOLDER_FIELDS } from '../folders/folderFields'
import * as packFolders from './packFolders'

const { bankFolder, deadlinesSmartFolder, incomingInvoicesFolder, outgoingInvoicesFolder, personnelFolder } =
  packFolders

/**
 * Types are gone at run time, so the entries are just the exported functions. Exporting a constant
 * or a helper that isn't a builder would make the tests below call it as one.
 */
const BUILDERS = Object.entries(packFolders)

describe.each(BUILDERS)('%s', (_name, build: () => packFolders.PackFolder) => {
  // Packs may change what they get, so a second call must not see changes made to the first
  // result.
  it('returns equal records that share no parts', () => {
    const folder = build()
    const untouched = structuredClone(folder)
    // Emptying the arrays exposes a list kept at module level: the second build would then come
    // back empty and differ from the clone taken before. Only arrays directly on the folder are
    // emptied, not those inside `smartQuery` or a child folder.
    for (const part of Object.values(folder)) if (Array.isArray(part)) part.length = 0
    expect(build()).toEqual(untouched)
  })

  it('has columns that are told apart by key', () => {
    // A folder without columns passes with an empty list, 0 against 0.
    const keys = build().fields?.map(({ key }) => key) ?? []
    expect(new Set(keys).size).toBe(keys.length)
  })
})

it('adds a project column and extra columns to incoming invoices when the firm wants them', () => {
  const extra = FOLDER_FIELDS.costCenter()
  // Seven fixed columns take the indexes 0 to 6, so the project lands on 7 and the extra column on
  // 8. A new fixed column shifts all three numbers.
  expect(incomingInvoicesFolder().fields).toHaveLength(7)
  const { fields } = incomingInvoicesFolder([extra], { projectLabel: 'Baustelle', requireProject: true })
  expect(fields?.[7]).toEqual({
    key: 'project',
    label: 'Baustelle',
    type: 'link',
    sourceKey: '@case|project',
    required: true,
  })
  // `toBe` asks for the same object: extra columns are handed through, not copied.
  expect(fields?.[8]).toBe(extra)
})

it('never insists on the project of an outgoing invoice', () => {
  const { fields } = outgoingInvoicesFolder({ projectLabel: 'Baustelle' })
  // The builder passes no `required` for the project, and the column must still come out with an
  // explicit `false`.
  expect(fields?.at(-1)).toMatchObject({ label: 'Baustelle', required: false })
})

it('files applications first among the personnel folders', () => {
  const child = bankFolder()
  const { children } = personnelFolder({ forms: ['Stundenzettel'], children: [child] })
  expect(children).toMatchObject([{ key: 'personal-antraege', forms: ['Stundenzettel'] }, { key: 'bank' }])
  // Nested folders keep their identity too; only the list around them is new.
  expect(children?.[1]).toBe(child)
})

// `undefined` stands for a call without an argument and so brings in the default of 14.
it.each([
  [undefined, 14],
  [30, 30],
])('looks %s days ahead for deadlines', (days, ahead) => {
  expect(deadlinesSmartFolder(days)).toMatchObject({
    name: `Fristen ${ahead} Tage`,
    description: `Alles mit einer offenen Frist in den nächsten ${ahead} Tagen.`,
    smartQuery: { dueWithinDays: ahead },
  })
})

// A column whose source no document type provides would stay empty without any error, which is why
// the names are compared here.
it('shows facts that the documents of a folder carry', () => {
  for (const [name, build] of BUILDERS) {
    // The cast is needed because the builders take different parameters; all of them can be called
    // with none. Only the top level is looked at, so the columns of `children` are not compared.
    const { docTypes = [], kind, fields = [] } = (build as () => packFolders.PackFolder)()
    const facts = docTypes.flatMap((type) => DOC_TYPES[type].fields.map(({ key }) => key))
    // Smart folders are left out, as their documents come from a query and need not have the types
    // listed in `docTypes`. A column without `sourceKey` is looked up under its own key.
    for (const { key, sourceKey = key } of kind === 'smart' ? [] : fields) {
      const sources = sourceKey.split('|')
      expect(
        sources.some((source) => source.startsWith('@') || facts.includes(source)),
        `${name}: ${key}`,
      ).toBe(true)
    }
  }
})
