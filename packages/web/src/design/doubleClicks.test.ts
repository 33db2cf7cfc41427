import { expect, it } from 'vitest'
import { keepDoubleClicksTogether } from './doubleClicks'

it('ends a double click on the control that it began on', () => {
  document.body.innerHTML = '<button id="open"><i></i></button><button id="delete"></button>'
  keepDoubleClicksTogether()
  const acted: string[] = []
  document.body.addEventListener('click', ({ target }) =>
    acted.push((target as Element).closest('button')!.id),
  )
  const press = (selector: string, detail: number, clientX = 0) =>
    document
      .querySelector(selector)!
      .dispatchEvent(new MouseEvent('click', { detail, clientX, bubbles: true }))

  press('#open', 1)
  press('#open > i', 2)
  expect(acted).toEqual(['open', 'open'])
  press('#delete', 3)
  expect(acted).toHaveLength(2)
  press('#delete', 4)
  press('#open', 5, 40) // a quick finger on the next key
  expect(acted).toEqual(['open', 'open', 'delete', 'open'])
})
