/*
 * Checks two safeguards around craftsmen's orders. The card warns when the flat being typed
 * already has an order, even one that came after the page was loaded, and an order's document is
 * unlinked only after the confirm question is answered with yes. The API is spied on in both, so
 * nothing leaves the test.
 */
import { flushPromises, mount } from '@vue/test-utils'
import type { CraftsmanOrder } from '@vandrel/shared/wire/rental'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { craftsmanOrdersApi } from '@/api/tables/hvApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { acceptConfirm } from '@/stores/confirm'
import AuftraegeCard from './AuftraegeCard.vue'
import OrderItem from './OrderItem.vue'

it('says that a colleague has already ordered somebody for the same flat since the page was opened', async () => {
  const list = vi.spyOn(craftsmanOrdersApi, 'list').mockResolvedValue({ items: [] })
  const card = mount(AuftraegeCard, {
    props: { objekte: [], canWrite: true },
    attachTo: document.body,
    global: { plugins: [createPinia(), iconPlugin] },
  })
  onTestFinished(() => card.unmount())
  // Lets the card finish loading its empty list before the answer changes.
  await flushPromises()

  const theirs = { id: 'o', nummer: 'HA-2027-0003', handwerker: 'Heizung Kolb', dokumente: [] }
  const order = { ...theirs, objekt: 'Lindenhof 3', einheit: '1. OG', status: 'beauftragt' }
  // From here on the list holds the colleague's order. The card has already loaded without it, so
  // the warning has to come from asking again.
  list.mockResolvedValue({ items: [order as unknown as CraftsmanOrder] })
  await card.find('button').trigger('click')
  // The dialog's code is loaded on demand, so its inputs exist only after the import has settled.
  await vi.dynamicImportSettled()
  const [property, unit] = document.querySelectorAll<HTMLInputElement>('[role=dialog] input')
  async function type(field: HTMLInputElement, text: string) {
    field.value = text
    field.dispatchEvent(new Event('input'))
    await flushPromises()
  }
  // The house is found in spite of the small letter, but by itself it isn't enough: the order is
  // for one flat, and the warning has to wait for the unit.
  await type(property!, 'lindenhof 3')
  expect(document.body.textContent).not.toContain('schon jemand beauftragt')
  await type(unit!, '1. OG')
  expect(document.body.textContent).toContain(
    'Hier ist schon jemand beauftragt: Heizung Kolb (HA-2027-0003).',
  )
})

it('lets go of a photo only after a yes, as nothing puts it back', async () => {
  const unlink = vi.spyOn(craftsmanOrdersApi, 'unlink').mockResolvedValue({} as CraftsmanOrder)
  const dokumente = [{ documentId: 'photo', rolle: 'schaden', title: 'Wasserfleck' }]
  const order = {
    id: 'o',
    nummer: 'HA-2027-0003',
    status: 'beauftragt',
    dokumente,
  } as unknown as CraftsmanOrder
  const item = mount(OrderItem, {
    props: { order, canWrite: true },
    global: { plugins: [createPinia(), iconPlugin], stubs: { RouterLink: true } },
  })
  await item.get('[aria-label="Verknüpfung zu Wasserfleck lösen"]').trigger('click')
  // The click has merely raised the question. Were the link already gone here, a no would come too
  // late.
  expect(unlink).not.toHaveBeenCalled()
  await acceptConfirm()
  await flushPromises()
  // The order's id comes first, then that of the document.
  expect(unlink).toHaveBeenCalledWith('o', 'photo')
})
