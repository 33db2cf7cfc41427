/*
 * These tests mount the invite card in a memory router and drive it through its form. Two of them
 * put a stub in place of `membersApi.invite` and read from its recorded calls which role and end
 * of access each request carried. The last one answers the list of open invitations instead and
 * reads the hint in the card's text. The steps within a test build on each other, as the card
 * keeps its fields from one invitation to the next.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { membersApi } from '@/api/tables/membersApi'
import EDatePicker from '@/design/dates/EDatePicker.vue'
import { iconPlugin } from '@/design/icons/iconPlugin'
import ESelect from '@/design/selects/ESelect.vue'
import InviteCard from './InviteCard.vue'

function showCard() {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/', component: InviteCard }],
  })
  const card = mount(InviteCard, {
    props: { lastInvite: null },
    global: { plugins: [createPinia(), router, iconPlugin] },
  })
  onTestFinished(() => card.unmount())
  return card
}

/**
 * Answers each invitation with the address and role it was sent, so that a test can invite several
 * people in a row. The spy is restored when the test ends, or its recorded calls would run on into
 * the next one.
 */
function takeInvites() {
  const invite = vi.spyOn(membersApi, 'invite').mockImplementation(async ({ email, role }) => {
    const made = { id: String(email), email, role, expiresAt: '2099-01-01T00:00:00Z' }
    return { invite: made, path: '/einladung/x', mailed: true }
  })
  onTestFinished(() => invite.mockRestore())
  return invite
}

it('ends the access of every auditor, typed while another is being invited or later, but not of a colleague', async () => {
  const invite = takeInvites()
  const card = showCard()
  const address = card.get('input[inputmode=email]')

  // No date is picked after this click, yet the next three invitations are expected to carry an
  // end of access.
  await card.get('.e-chip').trigger('click')
  await address.setValue('eins@pruefung.example')
  // Not awaited, so that the second address is typed while the first invitation has no answer yet.
  // That answer must neither clear the new address nor drop its end of access.
  void card.get('form').trigger('submit')
  await address.setValue('zwei@pruefung.example')
  await flushPromises()
  await card.get('form').trigger('submit')
  await flushPromises()
  await address.setValue('drei@pruefung.example')
  await card.get('form').trigger('submit')
  await flushPromises()
  // Only `Date` is faked: with the timers faked too, `flushPromises` could wait for ever.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 }) // the page stayed open until the next morning
  onTestFinished(() => void vi.useRealTimers())
  await card.getComponent(ESelect).setValue('member')
  await address.setValue('emma@firma.example')
  await card.get('form').trigger('submit')
  await flushPromises()
  // The counterpart to Emma: here the date is set by hand before the role changes to member, and
  // it has to survive that change. Emma's invitation went out without an end, as nobody had picked
  // one.
  await card.get('.e-chip').trigger('click')
  await card.getComponent(EDatePicker).setValue('2099-01-31')
  await card.getComponent(ESelect).setValue('member')
  await address.setValue('aushilfe@firma.example')
  await card.get('form').trigger('submit')
  await flushPromises()
  // The date is picked once for two guests in a row, and the second must get an end of access as
  // well.
  await card.getComponent(ESelect).setValue('guest')
  await card.getComponent(EDatePicker).setValue('2099-01-31')
  for (const guest of ['vier@pruefung.example', 'fuenf@pruefung.example']) {
    await address.setValue(guest)
    await card.get('form').trigger('submit')
    await flushPromises()
  }
  await card.getComponent(EDatePicker).setValue('2099-02-28')
  await address.setValue('sechs@pruefung.example')
  // The role changes to member while this invitation is still running. The guest's request must
  // keep its end, and Finn, who is invited after it, must not inherit one.
  void card.get('form').trigger('submit')
  await card.getComponent(ESelect).setValue('member')
  await flushPromises()
  await address.setValue('finn@firma.example')
  await card.get('form').trigger('submit')
  await flushPromises()
  // Reduces each request to whether it has an end at all, so the day itself isn't checked here.
  const ends = invite.mock.calls.map(([{ email, accessUntil }]) => [email, !!accessUntil])
  expect(ends).toEqual([
    ['eins@pruefung.example', true],
    ['zwei@pruefung.example', true],
    ['drei@pruefung.example', true],
    ['emma@firma.example', false],
    ['aushilfe@firma.example', true], // typed by hand
    ['vier@pruefung.example', true],
    ['fuenf@pruefung.example', true],
    ['sechs@pruefung.example', true],
    ['finn@firma.example', false],
  ])
})

// The role is chosen once, for the first address. The second invitation has to fall back to member
// without anybody touching the select.
it('invites only the one who was chosen for it as an admin', async () => {
  const invite = takeInvites()
  const card = showCard()
  await card.getComponent(ESelect).setValue('admin')
  for (const address of ['buero@praxis.example', 'azubi@praxis.example']) {
    await card.get('input[inputmode=email]').setValue(address)
    await card.get('form').trigger('submit')
    await flushPromises()
  }
  expect(invite.mock.calls.map(([{ role }]) => role)).toEqual(['admin', 'member'])
})

it('says before a second invitation that it ends the link of the first, which a colleague has sent meanwhile', async () => {
  const colleagues = {
    id: 'i',
    email: 'kilian@azubi.example',
    role: 'member',
    expiresAt: '2099-01-01T00:00:00Z',
  } as const
  vi.spyOn(membersApi, 'invites').mockResolvedValue({ items: [colleagues] })
  const card = showCard()
  const address = card.get('input[inputmode=email]')

  // The focus comes before the typing because `useInvitedHint` loads nothing by itself. Half an
  // address must not match, though the stored one begins with it.
  await address.trigger('focus')
  await address.setValue('kilian@azubi')
  await flushPromises()
  expect(card.text()).not.toContain('schon eingeladen')
  // A capital and a trailing space don't hide the match. The list is here already, so the hint
  // follows without another flush.
  await address.setValue('Kilian@azubi.example ')
  expect(card.text()).toContain('Ist schon eingeladen.')
})
