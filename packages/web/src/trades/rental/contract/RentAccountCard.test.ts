/*
 * Mounts the rent account card with made-up accounts and checks what it says or refuses while a
 * payment is typed. Amounts in the account are in cents, typed ones in euros, so "850" matches
 * 85_000.
 */
import { todayIso } from '@vandrel/shared'
import type { RentAccount } from '@vandrel/shared/wire/rental'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { landlordApi } from '@/api/tables/landlordApi'
import { monthOfIso } from '@/design/dates/isoDates'
import EInput from '@/design/fields/EInput.vue'
import { iconPlugin } from '@/design/icons/iconPlugin'
import RentAccountCard from './RentAccountCard.vue'

/**
 * Holds a single entry for the current month, with just a few fields of an account; hence the cast
 * by way of unknown.
 */
const accountWith = (istCents: number) =>
  ({
    vertrag: { id: 'flat' },
    stand: [{ month: monthOfIso(todayIso()), istCents }],
    rueckstand: { erreicht: false, hinweise: [] },
  }) as unknown as RentAccount

it('books no rent on top of a colleague’s that the account has taken in above the open form, before that was told', async () => {
  setActivePinia(createPinia())
  // The server already knows of the colleague's 850 euros, while the card is mounted with an
  // account that has 0.
  vi.spyOn(landlordApi, 'account').mockResolvedValue(accountWith(85_000))
  const book = vi.spyOn(landlordApi, 'addPayment').mockResolvedValue(null)
  const router = createRouter({ history: createMemoryHistory(), routes: [] })
  const card = mount(RentAccountCard, {
    props: { account: accountWith(0), reload: () => Promise.resolve() },
    global: { plugins: [router, iconPlugin] },
  })
  await card.getComponent(EInput).setValue('850')
  // The new account comes in after the amount was typed, so the form stays open above changed
  // figures.
  await card.setProps({ account: accountWith(85_000) })
  // Returns how many payments were booked so far, not whether this press booked one.
  const press = async () => {
    await card.get('form').trigger('submit')
    await flushPromises()
    return book.mock.calls.length
  }
  // The presses run one after the other: the first books nothing, the second, made knowingly,
  // books once.
  expect([await press(), await press()]).toEqual([0, 1])
})

it('tells how to take a payment back where the chosen month is paid, and offers keys with a minus', async () => {
  const [row] = accountWith(650_000).stand
  const show = (offenCents: number) =>
    mount(RentAccountCard, {
      props: {
        account: { ...accountWith(0), stand: [{ ...row!, offenCents }] },
        reload: () => Promise.resolve(),
      },
      global: { plugins: [createRouter({ history: createMemoryHistory(), routes: [] }), iconPlugin] },
    })
  // With 100 cents open the month is only partly paid; a negative open amount means that more came
  // in than was owed.
  const [partly, tooMuch] = [show(100), show(-585_000)]
  expect(partly.text()).not.toContain('ist schon bezahlt')
  expect(tooMuch.text()).toContain('ist schon bezahlt')
  // A keypad for decimals may lack the minus that taking a payment back needs.
  expect(tooMuch.getComponent(EInput).props('inputmode')).toBe('text')
})

it('tells of the month that a late tenant still owes while this month’s payment is typed', async () => {
  // An overdue month with 29_250 cents open, which the card has to write as 292,50.
  const late = { month: '2020-01', offenCents: 29_250, ueberfaellig: true }
  const account = accountWith(0)
  const card = mount(RentAccountCard, {
    props: {
      account: { ...account, stand: [late, ...account.stand] } as RentAccount,
      reload: () => Promise.resolve(),
    },
    global: { plugins: [createRouter({ history: createMemoryHistory(), routes: [] }), iconPlugin] },
  })
  // A function, as the text has to be read anew after typing; before that the hint must be absent.
  const says = () => /Für 01\/2020 fehlen noch 292,50/.test(card.text())
  expect(says()).toBe(false)
  await card.getComponent(EInput).setValue('292,50')
  expect(says()).toBe(true)
})
