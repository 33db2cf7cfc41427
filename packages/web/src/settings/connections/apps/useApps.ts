/*
 * Keeps the lists behind the page of connected apps: the user's own grants, everybody's grants,
 * proposals and clients. All users load their own grants and the proposals; administrators then
 * load the other two lists as well. Changes go to the server first, and its answer, not a guess,
 * updates the lists. Disconnecting, taking back a permission and forbidding apps each ask for
 * confirmation, then work inside the one shared `run`, so they share one `busy`.
 */
import type { AppProposal, ConnectClient, ConnectGrant } from '@vandrel/shared/wire/connect'
import { computed, ref } from 'vue'
import { onOvertaken } from '@/api/changes'
import { connectApi } from '@/api/tables/connectApi'
import { useAction } from '@/design/states/useAction'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { useRecords } from '@/settings/frame/useRecords'
import { useAuthStore } from '@/stores/auth'
import { useConfirm } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'
import { toastRefusal } from '@/settings/frame/toastRefusal'

/**
 * A grant that was revoked can stay in the lists with its `revokedAt` set, so whatever shows
 * current access has to filter by this.
 */
const isActive = ({ revokedAt }: ConnectGrant) => !revokedAt

/** The outside apps that reach the user's data and, for administrators, the firm's. */
export function useApps() {
  const auth = useAuthStore()
  const toast = useToast()
  const { confirm } = useConfirm()

  const own = useRecords<ConnectGrant>()
  const all = useRecords<ConnectGrant>()
  const proposals = useRecords<AppProposal>()
  const clients = useRecords<ConnectClient>()
  const blocked = ref(false)

  async function loadGrants() {
    // One answer brings both the user's grants and whether outside apps are forbidden, so the two
    // are set together.
    const answer = await connectApi.grants()
    own.items.value = answer.items
    blocked.value = answer.blocked
  }
  const loadAllGrants = async () => {
    all.items.value = (await connectApi.grants(true)).items
  }

  async function load() {
    // Started before the grants are awaited, so both requests run side by side. If either fails,
    // `load` fails.
    const offered = connectApi.proposals().then(({ items }) => proposals.take(items))
    await Promise.all([loadGrants(), offered])
    // For other users `load` ends here and leaves `all` and `clients` untouched.
    if (!auth.isAdmin) return
    await Promise.all([loadAllGrants(), connectApi.clients().then(({ items }) => clients.take(items))])
  }
  // `load` resolves to nothing, so `true` is handed on as the data that marks the lists as loaded.
  const { data: isLoaded, error, reload } = useAsyncLoad(() => load().then(() => true), { looksAgain: false })
  onOvertaken(() => load().catch(toastRefusal))

  /** After what may have ended the access of several apps. */
  const reloadGrants = () => Promise.all([loadGrants(), loadAllGrants()])

  const { busy, run } = useAction((work: () => Promise<unknown>) => work())

  // The same grant may stand among the user's own and among all, so the server's answer goes into
  // both; otherwise the two lists would disagree.
  function replaceGrant(grant: ConnectGrant) {
    own.replace(grant)
    all.replace(grant)
  }

  async function disconnect({ id, app }: ConnectGrant) {
    const isSure = await confirm({
      title: `${app.name} trennen?`,
      text: 'Die App verliert sofort jeden Zugriff. Sie kann später neu fragen.',
      confirmLabel: 'Ja, trennen',
      danger: true,
    })
    if (!isSure) return
    await run(async () => {
      replaceGrant(await connectApi.revoke(id))
      toast.info(`${app.name} ist getrennt.`)
    })
  }

  async function takeBack({ id, scopes }: ConnectGrant, scope: ConnectGrant['scopes'][number]) {
    const isSure = await confirm({
      title: `„${scope.label}“ zurücknehmen?`,
      text:
        scopes.length === 1
          ? 'Das ist die letzte Berechtigung – die App wird damit getrennt.'
          : 'Wirkt sofort. Den Rest darf die App weiter.',
      confirmLabel: 'Zurücknehmen',
      danger: true,
    })
    if (!isSure) return
    await run(async () => {
      replaceGrant(await connectApi.revokeScope(id, scope.id))
      toast.info(`„${scope.label}“ zurückgenommen.`)
    })
  }

  async function setAllowed(isAllowed: boolean) {
    // Only forbidding asks first; allowing goes straight on.
    const isSure =
      isAllowed ||
      (await confirm({
        title: 'Fremde Apps verbieten?',
        text: 'Alle verbundenen Apps der Firma verlieren sofort den Zugriff, und niemand kann neue verbinden.',
        confirmLabel: 'Ja, verbieten',
        danger: true,
      }))
    if (!isSure) return
    await run(async () => {
      // The server takes the opposite of `isAllowed`, and what it answers is shown. The grants are
      // read again afterwards because forbidding ends the access of connected apps.
      blocked.value = (await connectApi.setBlocked(!isAllowed)).blocked
      await reloadGrants()
    })
  }

  return {
    isLoaded,
    /** Why they couldn't be loaded: an empty list would say that no app has access. */
    error,
    reload,
    active: computed(() => own.items.value.filter(isActive)),
    /** What apps hold for the user's colleagues. */
    ofOthers: computed(() =>
      all.items.value.filter((grant) => isActive(grant) && grant.user.id !== auth.user?.id),
    ),
    proposals,
    clients,
    blocked,
    busy,
    run,
    disconnect,
    takeBack,
    setAllowed,
    reloadGrants,
  }
}

export type Apps = ReturnType<typeof useApps>
