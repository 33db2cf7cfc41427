/*
 * Checks what users read and may choose about the visibility of a folder, from the plain wording
 * functions up to the mounted control and its sheet. The tests replace the calls of the API tables
 * with spies, so each one decides what the server answers and when. WhoSeesControl loads the
 * rights for its folder id itself, whereas FolderRightsSheet gets the rights it was opened with as
 * a prop and compares them with a fresh answer on saving. Mounted components render
 * asynchronously, so flushPromises or waitFor has to come before the text is read.
 */
import type { FolderRights, FolderRule } from '@vandrel/shared/wire/folders'
import type { FirmMember } from '@vandrel/shared/wire/people'
import type { SessionUser } from '@vandrel/shared/wire/session'
import type { ShareLink } from '@vandrel/shared/wire/shareLinks'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { noteNews } from '@/api/changes'
import { folderRightsApi } from '@/api/tables/folderRightsApi'
import { membersApi } from '@/api/tables/membersApi'
import { peopleApi } from '@/api/tables/peopleApi'
import { shareLinksApi } from '@/api/tables/shareLinksApi'
import ERadioGroup from '@/design/choices/ERadioGroup.vue'
import { useAuthStore } from '@/stores/auth'
import { useToast } from '@/stores/toasts'
import { describeFolderAccess, folderAccessOptions } from './folderAccess'
import FolderRightsSheet from './FolderRightsSheet.vue'
import WhoSeesControl from './WhoSeesControl.vue'

// The spies sit on API objects that all tests here share, so an answer left in place would reach
// the next test.
afterEach(() => vi.restoreAllMocks())

/**
 * A folder without a rule of its own (mode null) that the whole firm sees. The field groups is
 * left out, so the wording also has to work without it.
 */
const rights = (more: Partial<FolderRights> = {}): FolderRights => ({
  folderId: 'own',
  mode: null,
  effective: 'company',
  from: null,
  isDefault: false,
  sensitive: false,
  people: [],
  project: null,
  canEdit: true,
  ...more,
})
/**
 * Its id differs from the default "own", which is what makes a rule count as inherited.
 */
const from = { folderId: 'above', name: 'Personal' }
const project = { folderId: 'own', members: [] }

// The first row has a folder above it but no "von" in its sentence, because a folder open to the
// firm is described without its source. In the third row the source is the folder itself, so
// nothing is inherited, and the empty list of people falls back to "eine Person". Groups come
// before people in the fourth.
it.each<[Partial<FolderRights>, string]>([
  [{ from }, 'Ganze Firma'],
  [{ effective: 'admins', isDefault: true, from }, 'Nur Inhaber und Admins – vertraulich (von „Personal“)'],
  [{ effective: 'private', from: { ...from, folderId: 'own' } }, 'Nur eine Person'],
  [
    { effective: 'people', people: [{ userId: 'u', name: 'Leyla' }], groups: [{ id: 'g', name: 'Bau' }] },
    'Gruppe Bau, Leyla',
  ],
  [{ effective: 'members', project }, 'Projekt-Beteiligte (0 Personen)'],
])('words who sees a folder (%#)', (rule, sentence) => {
  expect(describeFolderAccess(rights(rule))).toBe(sentence)
})

it('lets only administrators open a folder to the firm or a project', () => {
  const offered = (isAdmin: boolean) =>
    folderAccessOptions(rights({ project }), isAdmin).map(({ value }) => value)
  // The order is that of the option list, which the filter keeps.
  expect(offered(false)).toEqual(['inherit', 'people', 'private'])
  // Three for everyone plus company, members and admins. Without the project there would be five,
  // since members is offered only where there is one.
  expect(offered(true)).toHaveLength(6)
})

it('never shows the rule of one folder for another', async () => {
  // Holds the resolve function of each request by folder id, so that the test can answer them in
  // an order of its own.
  const arrive: Record<string, (rule: FolderRights) => void> = {}
  vi.spyOn(folderRightsApi, 'folder').mockImplementation(
    (id) => new Promise((resolve) => (arrive[id] = resolve)),
  )
  const control = mount(WhoSeesControl, { props: { folderId: 'slow' }, global: { plugins: [createPinia()] } })

  // The folder changes while the first request is still open, which leaves two answers on their
  // way.
  await control.setProps({ folderId: 'secret' })
  // The current folder is answered first and the former one last. If the late answer were taken,
  // the text would end as "Ganze Firma" for a folder that only administrators see.
  arrive.secret!(rights({ folderId: 'secret', effective: 'admins' }))
  arrive.slow!(rights({ folderId: 'slow' }))
  await flushPromises()
  expect(control.text()).toContain('Nur Inhaber und Admins')

  // Nothing answers for "next", so the text must be empty rather than keep the rule of "secret"
  // while loading.
  await control.setProps({ folderId: 'next' })
  expect(control.text()).toBe('')
})

it('tells who sees the folder once a colleague has closed it', async () => {
  const load = vi.spyOn(folderRightsApi, 'folder').mockResolvedValue(rights())
  const control = mount(WhoSeesControl, { props: { folderId: 'own' }, global: { plugins: [createPinia()] } })
  await vi.waitFor(() => expect(control.text()).toContain('Ganze Firma'))
  // The answer is swapped before the news is noted, so that the reload which follows reads the
  // closed folder.
  load.mockResolvedValue(rights({ effective: 'admins' }))
  await new Promise((later) => setTimeout(later, 5))
  noteNews()
  await vi.waitFor(() => expect(control.text()).toContain('Nur Inhaber und Admins'))
})

// Both rows have one link in the list and differ only in its state, so the mere existence of a
// link isn't enough for the hint.
it.each(['active', 'revoked'] as const)(
  'leads to the links of a closed folder while one works (%s)',
  async (state) => {
    vi.spyOn(folderRightsApi, 'folder').mockResolvedValue(rights({ effective: 'private' }))
    const list = vi.spyOn(shareLinksApi, 'list').mockResolvedValue([{ state } as ShareLink])
    const control = mount(WhoSeesControl, {
      props: { folderId: 'own' },
      global: { plugins: [createPinia()] },
    })
    await flushPromises()
    // The third argument may be anything but null or undefined. What counts is one request for
    // this folder.
    expect(list).toHaveBeenCalledExactlyOnceWith('folder', 'own', expect.anything())
    expect(control.text().includes('Briefkasten-Link')).toBe(state === 'active')
  },
)

/**
 * The id doubles as the name, so that a text and a checkbox value can be matched by the same word.
 */
const named = (...ids: string[]) => ids.map((userId) => ({ userId, name: userId }))

// The first value is what the sheet showed when it opened, the second what is chosen in it. In the
// second row jonas is taken off and emma added, so the rule sent must hold the ticks as they stand
// now, not those from the start.
it.each<[Partial<FolderRights>, FolderRule]>([
  [{}, { mode: 'private' }],
  [
    { mode: 'people', people: named('leyla', 'jonas') },
    { mode: 'people', people: ['leyla', 'emma'] },
  ],
])(
  'opens no folder again that a colleague has closed since, unless that is seen (%#)',
  async (opened, rule) => {
    // The stub keeps teleported content inside the wrapper, where find and findAll can reach it.
    const global = { plugins: [createPinia()], stubs: { teleport: true } }
    // What the server holds by now. The sheet still has the older rights from its props, and that
    // difference is what the first save must notice.
    const closed = rights({ mode: 'admins', effective: 'admins' })
    vi.spyOn(folderRightsApi, 'folder').mockResolvedValue(closed)
    const set = vi.spyOn(folderRightsApi, 'setFolder').mockResolvedValue(rights({ mode: 'private' }))
    const items = ['leyla', 'jonas', 'emma'].map((id) => ({ userId: id, name: id }) as FirmMember)
    vi.spyOn(membersApi, 'members').mockResolvedValue({ items, canManage: false })
    vi.spyOn(peopleApi, 'groups').mockResolvedValue({ items: [] })
    const sheet = mount(FolderRightsSheet, { props: { rights: rights(opened), modelValue: true }, global })
    async function save() {
      await sheet
        .findAll('button')
        .find((button) => button.text() === 'Speichern')!
        .trigger('click')
      await flushPromises()
    }
    await flushPromises()
    await sheet.findComponent(ERadioGroup).setValue(rule.mode)
    // Sets each checkbox to whether the rule names that member: leyla true, jonas false, emma
    // true. A rule without people has no checkboxes to set, so the loop runs over nothing.
    for (const { userId } of rule.people ? items : [])
      await sheet.find(`input[value=${userId}]`).setValue(rule.people?.includes(userId))
    await save()
    // The first save only tells what applies by now. Sending here would open a folder that a
    // colleague has just closed.
    expect(set).not.toHaveBeenCalled()
    expect(useToast().toasts.at(-1)!.text).toContain('Inzwischen gilt hier: Nur Inhaber und Admins.')
    // The user has seen the notice, so the same press now goes through, once and with the rule
    // unchanged.
    await save()
    expect(set).toHaveBeenCalledExactlyOnceWith('own', rule)
  },
)

// The sentence is due in the rows where the folder has no mode of its own and people or members is
// chosen. The third and fourth rows look alike to a reader, but only the fourth has its list as
// its own rule. Choosing company shuts nobody out, so it stays silent.
it.each<[Partial<FolderRights>, FolderRule['mode'], boolean]>([
  [{}, 'people', true],
  [{ effective: 'admins' }, 'people', true],
  [{ effective: 'people', people: named('leyla') }, 'people', true], // by the folder above
  [{ mode: 'people', effective: 'people', people: named('leyla') }, 'people', false],
  [{ mode: 'private', effective: 'private' }, 'people', false],
  [{ project }, 'members', true],
  [{ project, mode: 'members', effective: 'members' }, 'members', false],
  [{ project }, 'company', false],
])('says when choosing people takes a folder from others who see it (%#)', async (before, mode, isSaid) => {
  const global = { plugins: [createPinia()], stubs: { teleport: true } }
  // Both lists are empty, so the sentence can come only from the rule before and the mode chosen,
  // not from who is ticked.
  vi.spyOn(membersApi, 'members').mockResolvedValue({ items: [], canManage: false })
  vi.spyOn(peopleApi, 'groups').mockResolvedValue({ items: [] })
  const sheet = mount(FolderRightsSheet, { props: { rights: rights(before), modelValue: true }, global })
  await flushPromises()
  await sheet.findComponent(ERadioGroup).setValue(mode)
  expect(sheet.text().includes('sehen den Ordner dann nicht mehr')).toBe(isSaid)
})

it('says of chosen people that the owner sees it anyway, and that a client reads what was noted before', async () => {
  const global = { plugins: [createPinia()], stubs: { teleport: true } }
  // The role serves as id and name too, so "input[value=guest]" picks the guest.
  const items = (['owner', 'admin', 'guest'] as const).map(
    (role) => ({ userId: role, name: role, role }) as FirmMember,
  )
  vi.spyOn(membersApi, 'members').mockResolvedValue({ items, canManage: false })
  vi.spyOn(peopleApi, 'groups').mockResolvedValue({ items: [] })
  const sheet = mount(FolderRightsSheet, { props: { rights: rights(), modelValue: true }, global })
  await flushPromises()
  await sheet.findComponent(ERadioGroup).setValue('people')
  const warning = 'Gast/Extern – liest dann auch alle Notizen, Fristen und Termine darin'
  // Choosing the mode alone must not warn: the guest reads nothing until ticked.
  expect(sheet.text()).not.toContain(warning)
  await sheet.find('input[value=guest]').setValue(true)
  expect(sheet.text()).toContain(warning)
  // Splitting into two parts means that the phrase stands there exactly once, so it is beside the
  // owner and not beside the admin as well.
  expect(sheet.text().split('Inhaber – sieht es auch ohne Häkchen')).toHaveLength(2)
})

it.each(['member', 'guest'] as const)(
  'names the guests among a project’s people to whoever writes there (%s)',
  async (role) => {
    // Of these two, hofer becomes a guest below and jonas a member. The third person, ott, is a
    // guest of the firm but not in the project.
    const members = named('jonas', 'hofer')
    const site = rights({ effective: 'members', project: { folderId: 'own', members } })
    vi.spyOn(folderRightsApi, 'folder').mockResolvedValue(site)
    vi.spyOn(shareLinksApi, 'list').mockResolvedValue([])
    const items = [...members, ...named('ott')].map((one) => ({
      ...one,
      role: one.userId === 'jonas' ? 'member' : 'guest',
    }))
    vi.spyOn(membersApi, 'members').mockResolvedValue({ items: items as FirmMember[], canManage: false })
    const pinia = createPinia()
    // The role must be in the store before mounting, and the control gets the same pinia, or it
    // would see no user.
    useAuthStore(pinia).user = { role } as SessionUser
    const control = mount(WhoSeesControl, { props: { folderId: 'own' }, global: { plugins: [pinia] } })
    await flushPromises()
    // The full stop right after hofer shows that ott isn't named. A guest who looks at the same
    // folder gets no such sentence.
    expect(control.text().includes('Gäste lesen mit: hofer.')).toBe(role === 'member')
  },
)
