import { toCents } from '@vandrel/shared'
import type { RentAccount } from '@vandrel/shared/wire/rental'
import { isApiError } from '@/api/errors'
import { landlordApi } from '@/api/tables/landlordApi'

interface Payment {
  month: string
  amount: number
}

const receivedIn = ({ stand }: RentAccount, wanted: string) =>
  stand.find(({ month }) => month === wanted)?.istCents ?? 0

/** Books what a tenant paid by hand. What got no answer may be booked all the same, and must not count twice. */
export function rentPayments() {
  let unsure: (Payment & { cents: number }) | null = null

  /** Tells whether the payment that got no answer is the same one, and has arrived. */
  async function isBooked(id: string, { month, amount }: Payment) {
    if (unsure?.month !== month || unsure.amount !== amount) return false
    return receivedIn(await landlordApi.account(id), month) === unsure.cents
  }

  return async function book(account: RentAccount, payment: Payment) {
    const { id } = account.vertrag
    if (!(await isBooked(id, payment))) {
      try {
        await landlordApi.addPayment(id, payment)
      } catch (failure) {
        const isRefused = isApiError(failure) && failure.status > 0 && failure.status < 500
        const cents = receivedIn(account, payment.month) + toCents(payment.amount)
        if (!isRefused) unsure = { ...payment, cents }
        throw failure
      }
    }
    unsure = null
  }
}
