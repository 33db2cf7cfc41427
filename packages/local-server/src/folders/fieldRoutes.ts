/*
 * Lets callers list, add, reorder, change and delete the columns of a folder. The columns are one
 * array on the folder: each change builds a new array from the current one and saves it whole
 * through saveFields. newField completes a column wherever one is made or changed, and freeKey
 * finds it a key. withColumns offers the same to callers that bring a list of columns without a
 * request.
 */
import { randomUUID } from 'node:crypto'
import { normalizeSearchText } from '@vandrel/shared'
import type { FolderField } from '@vandrel/shared/wire/folders'
import type { Api, Call } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { notFound } from '../http/refusal'
import { folders, foldersOf } from './folders'

const FIELD_TYPES = ['text', 'number', 'money', 'date', 'checkbox', 'select', 'person', 'link'] as const
const LABEL = { label: 'Der Name', max: 80 }

/** Keys under which the built-in columns are saved; a field of another meaning must not take them. */
const BUILT_IN_KEYS = ['paid', 'project']

/** The columns of a folder's table. */
export function fieldRoutes(api: Api) {
  api.get('/folders/:id/fields', (c) => c.json(fieldsOf(c)))

  api.post('/folders/:id/fields', async (c) => {
    const input = await readInput(c)
    const fields = fieldsOf(c)
    const label = input.text('label', LABEL)
    const changes = readChanges(input)
    // The order goes one beyond the highest: 0, 1 and 4 give 5, and the -1 makes an empty folder
    // start at 0. A source sent with the request wins over the namesake's because the changes are
    // spread after it. The type "text" is the default that newField would set, so the namesake is
    // sought by the type the column will have.
    const field = newField({
      key: freeKey(input.optionalText('key') ?? label, fields),
      order: 1 + Math.max(-1, ...fields.map(({ order }) => order)),
      sourceKey: sourceOfNamesake(c, { type: 'text', ...changes, label }),
      ...changes,
      label,
    })
    saveFields(c, [...fields, field])
    return c.json(field, 201)
  })

  api.post('/folders/:id/fields/reorder', async (c) => {
    const wanted = (await readInput(c)).texts('orderedIds')
    // Columns that the request doesn't name go to the end and keep their order, as the sort is
    // stable. With a, b, c and the wanted order c, a, the result is c 0, a 1, b 2. Ids of no
    // column have no effect.
    const place = (id: string) => (wanted.includes(id) ? wanted.indexOf(id) : wanted.length)
    const sorted = fieldsOf(c).toSorted((a, b) => place(a.id) - place(b.id))
    return c.json(
      saveFields(
        c,
        sorted.map((field, order) => ({ ...field, order })),
      ),
    )
  })

  api.patch('/folders/:id/fields/:field', async (c) => {
    const changes = readChanges(await readInput(c))
    // The id and key come from the old column and can't be changed here. Renaming therefore keeps
    // the key, under which documents hold their typed values.
    const field = newField({ ...findField(c), ...changes })
    saveFields(
      c,
      fieldsOf(c).map((one) => (one.id === field.id ? field : one)),
    )
    return c.json(field)
  })

  api.delete('/folders/:id/fields/:field', (c) => {
    // Looking the column up first makes a second deletion answer that it is gone, instead of
    // succeeding without effect.
    const { id } = findField(c)
    saveFields(
      c,
      fieldsOf(c).filter((one) => one.id !== id),
    )
    return c.body(null, 204)
  })
}

export function newField(
  details: Pick<FolderField, 'key' | 'label' | 'order'> & Partial<FolderField>,
): FolderField {
  const readOnly = /^@(title|docType|status|tags|created|dataClass)$/.test(details.sourceKey ?? '')
  return {
    id: randomUUID(),
    type: 'text',
    sourceKey: null,
    required: false,
    options: [],
    ...details,
    readOnly,
  }
}

/** "Kündigen bis" is the same day in each folder: what a column of that name reads there, a new one reads, too. */
function sourceOfNamesake(c: Call, { label, type }: Pick<FolderField, 'label' | 'type'>): string | null {
  // The first match in any other folder wins. If that column names no source, it reads by its own
  // key, so that key becomes the new one's source.
  const namesake = foldersOf(c.var.session)
    .filter(({ id }) => id !== c.req.param('id'))
    .flatMap(({ fields }) => fields)
    .find((one) => !one.readOnly && one.type === type && one.label.toLowerCase() === label.toLowerCase())
  return namesake ? (namesake.sourceKey ?? namesake.key) : null
}

const fieldsOf = (c: Call) => folders(c.var.session).require(c.req.param('id')).fields

const saveFields = (c: Call, fields: FolderField[]) =>
  folders(c.var.session).patch(c.req.param('id') ?? '', { fields }).fields

function findField(c: Call): FolderField {
  const field = fieldsOf(c).find(({ id }) => id === c.req.param('field'))
  if (!field) throw notFound('Diese Spalte gibt es nicht mehr.')
  return field
}

/**
 * Spreading false adds nothing, so only keys that were sent appear in the result and the others
 * keep their values. Null as options empties the list.
 */
function readChanges(input: Input): Partial<FolderField> {
  return {
    ...(input.has('label') && { label: input.text('label', LABEL) }),
    ...(input.has('type') && { type: input.oneOf('type', FIELD_TYPES) }),
    ...(input.has('required') && { required: input.flag('required') }),
    ...(input.has('options') && { options: input.values.options === null ? [] : input.texts('options') }),
    ...(input.has('sourceKey') && { sourceKey: input.optionalText('sourceKey') }),
  }
}

type WantedColumn = Pick<FolderField, 'label'> & Partial<FolderField>

/** A folder's columns with those that it lacks at the end. One of the same name is there already, whatever its key. */
export function withColumns(present: readonly FolderField[], wanted: readonly WantedColumn[]): FolderField[] {
  // Works on a copy, so the caller's list stays as it is. Added columns join the comparison, so a
  // column wanted twice is added once.
  const columns = [...present]
  for (const { key, label, ...more } of wanted) {
    const name = label.toLowerCase()
    if (columns.some((one) => one.key === key || one.label.toLowerCase() === name)) continue
    const order = 1 + Math.max(-1, ...columns.map((one) => one.order))
    columns.push(newField({ ...more, key: key ?? freeKey(label, columns), label, order }))
  }
  return columns
}

function freeKey(name: string, fields: readonly FolderField[]): string {
  // The name is cut to 60 characters before a number is added, so a key may be slightly longer. A
  // name of which nothing remains gets "feld".
  const base = normalizeSearchText(name).replaceAll(' ', '_').slice(0, 60) || 'feld'
  const taken = [...BUILT_IN_KEYS, ...fields.map(({ key }) => key)]
  let key = base
  // Counting starts at 2: a base of "paid" is always taken and becomes "paid_2", or "paid_3" if a
  // column has that one, too.
  for (let number = 2; taken.includes(key); number += 1) key = `${base}_${number}`
  return key
}
