/*
 * Builds the list of routes and decides where redirects and sign-ins lead. Two tables, the base
 * and the areas, pass through `mergeRoutes`, where an area route wins over a base route, and a
 * catch-all to `/` closes the result. Guards and redirects in the tables run at navigation time,
 * so they see the user and the query of that moment. The helpers at the end only compute a target
 * and leave the navigating to their caller; `pathAfterSignIn` also reads the browser's history
 * state, which the session handler fills when it leads to the sign-in.
 */
import { cutText } from '@vandrel/shared'
import type { NavigationGuard, RouteLocation, RouteLocationRaw, RouteRecordRaw } from 'vue-router'
import { useAuthStore } from '@/stores/auth'
import { screen } from './screens'
import { SETTINGS_PAGE_IDS } from './settingsPages'

/**
 * Extends the router's own type, so that `meta` is checked in the tables below and typed wherever
 * a route is read. A new field must be optional, or every route without it stops compiling.
 */
declare module 'vue-router' {
  interface RouteMeta {
    /** German page title. */
    title?: string
    /** Needs no sign-in. */
    public?: boolean
    /** Shown without the signed-in frame. */
    layout?: 'bare'
    /** The two chat routes: no scroll reset between them. */
    chat?: boolean
    /** The phone's navigation aids stay hidden. */
    hideNav?: boolean
  }
}

/**
 * The area table below repeats these names as literals, so a rename has to change both places, or
 * navigation by name fails at run time.
 */
export const ROUTE_TEAM = 'team'
export const ROUTE_TEAM_CHANNEL = 'team-kanal'
export const ROUTE_ACTIONS = 'aktionen'
export const ROUTE_ACTION_NEW = 'aktion-neu'
export const ROUTE_ACTION = 'aktion'

/**
 * `true` lets the navigation pass, a path sends it there instead. The store is fetched inside the
 * guard because this module may load before Pinia is active.
 */
const adminsOnly: NavigationGuard = () => useAuthStore().isAdmin || '/heute'

/**
 * Both conditions must hold: the developer flag without a session does not open the page. Everyone
 * else lands on `/`, not on `/heute` as with the guard for admins.
 */
const developersOnly: NavigationGuard = () => {
  const auth = useAuthStore()
  return (auth.isAuthenticated && auth.isDeveloper) || '/'
}

/**
 * Takes the filter first and returns the redirect function for the route. `filter` stands after
 * the spread, so it replaces one from the address while other parameters survive:
 * `/zeitplan?filter=alle&id=3` becomes `/automationen?filter=zeitplan&id=3`.
 */
const toAutomations =
  (filter: string) =>
  ({ query }: RouteLocation) => ({ path: '/automationen', query: { ...query, filter } })

/** The company page has a route and a title of its own. */
const companyPageAside = SETTINGS_PAGE_IDS.filter((id) => id !== 'firma')

/** Main screens, detail pages and public pages. */
export const baseRoutes: RouteRecordRaw[] = [
  { path: '/', name: 'chat', component: screen('ChatView'), meta: { title: 'Pendro', chat: true } },
  { path: '/c/:id', name: 'chat-c', component: screen('ChatView'), meta: { title: 'Pendro', chat: true } },
  { path: '/heute', name: 'heute', component: screen('HeuteView'), meta: { title: 'Heute' } },
  { path: '/notizen/:id?', name: 'notizen', component: screen('NotizenView'), meta: { title: 'Notizen' } },
  {
    path: '/aufgaben',
    name: 'aufgaben',
    component: screen('MeineAufgabenView'),
    meta: { title: 'Meine Aufgaben' },
  },
  { path: '/ablage', name: 'ablage', component: screen('AblageView'), meta: { title: 'Ablage' } },
  { path: '/dokument/:id', name: 'dokument', component: screen('DokumentView'), meta: { title: 'Dokument' } },
  { path: '/erfassen', name: 'erfassen', component: screen('ErfassenView'), meta: { title: 'Erfassen' } },
  { path: '/projekte', name: 'projekte', component: screen('ProjekteView'), meta: { title: 'Projekte' } },
  { path: '/projekte/:id', name: 'projekt', component: screen('ProjektView'), meta: { title: 'Projekt' } },
  {
    path: '/stammdaten',
    name: 'stammdaten',
    component: screen('StammdatenView'),
    meta: { title: 'Stammdaten' },
  },
  {
    path: '/verwaltung',
    name: 'verwaltung',
    component: screen('VerwaltungView'),
    meta: { title: 'Verwaltung' },
    beforeEnter: adminsOnly,
  },
  { path: '/suche', name: 'suche', component: screen('SucheView'), meta: { title: 'Suche' } },
  { path: '/akten', name: 'akten', component: screen('AktenView'), meta: { title: 'Akten' } },
  {
    path: '/fristenbuch',
    name: 'fristenbuch',
    component: screen('FristenbuchView'),
    meta: { title: 'Fristenbuch' },
  },
  { path: '/mieter', name: 'mieter', component: screen('HvView'), meta: { title: 'Mieter & Umlage' } },
  { path: '/bank', name: 'bank', component: screen('BankView'), meta: { title: 'Bank & Zahlungen' } },
  { path: '/apotheke', name: 'apotheke', component: screen('ApothekeView'), meta: { title: 'Apotheke' } },
  {
    path: '/lenkzeiten',
    name: 'lenkzeiten',
    component: screen('LenkzeitenView'),
    meta: { title: 'Lenkzeiten' },
  },
  {
    path: '/vermietung',
    name: 'vermietung',
    component: screen('VermietungView'),
    meta: { title: 'Vermietung' },
  },
  {
    path: '/vermietung/:id',
    name: 'mietvertrag',
    component: screen('VertragView'),
    meta: { title: 'Mietvertrag' },
  },
  { path: '/inventar', name: 'inventar', component: screen('InventarView'), meta: { title: 'Inventar' } },
  {
    path: '/inventar/etiketten',
    name: 'inventar-etiketten',
    component: screen('EtikettenView'),
    meta: { title: 'QR-Etiketten', layout: 'bare' },
  },
  {
    path: '/inventar/s/:token',
    name: 'inventar-scan',
    component: screen('ScanOpenView'),
    meta: { title: 'Inventar' },
  },
  {
    path: '/inventar/:id',
    name: 'gegenstand',
    component: screen('GegenstandView'),
    meta: { title: 'Gegenstand' },
  },
  { path: '/mandanten', name: 'mandanten', component: screen('MandantenView'), meta: { title: 'Mandanten' } },
  { path: '/bruecken', name: 'bruecken', component: screen('BrueckenView'), meta: { title: 'Brücken' } },
  {
    path: '/poststelle',
    name: 'poststelle',
    component: screen('PoststelleView'),
    meta: { title: 'Poststelle' },
  },
  {
    path: '/fragen/:conversationId?',
    name: 'fragen',
    // Old chat addresses keep their query on the way to the new ones. As a redirect record this
    // route needs no screen.
    redirect: ({ params, query }) => {
      // The type allows a parameter to be a string or a list, and wrapping and flattening makes
      // one form of both. Without an id the result is empty or undefined, which leads to `/`.
      const id = [params.conversationId].flat()[0]
      // The router hands over parameters decoded, so the id is encoded again. An id `a/b` gives
      // `/c/a%2Fb`; unencoded it would be two segments and miss `/c/:id`.
      return { path: id ? `/c/${encodeURIComponent(id)}` : '/', query }
    },
  },
  { path: '/formulare', name: 'formulare', component: screen('FormulareView'), meta: { title: 'Formulare' } },
  {
    path: '/formulare/:id',
    name: 'formular',
    component: screen('FormularView'),
    meta: { title: 'Formular' },
  },
  {
    path: '/automationen',
    name: 'automationen',
    component: screen('AutomationenView'),
    meta: { title: 'Automationen' },
  },
  { path: '/ablaeufe', name: 'ablaeufe', redirect: toAutomations('ablaeufe') },
  {
    path: '/dokumente',
    name: 'editor-liste',
    component: screen('EditorListView'),
    meta: { title: 'Dokumente' },
  },
  {
    path: '/dokumente/:id',
    name: 'editor',
    component: screen('EditorView'),
    meta: { title: 'Dokument schreiben', hideNav: true },
  },
  {
    path: '/verbinden/:requestId',
    name: 'app-verbinden',
    component: screen('VerbindenView'),
    meta: { title: 'App verbinden', layout: 'bare' },
  },
  {
    path: '/outlook-verbinden',
    name: 'outlook-verbinden',
    component: screen('OutlookVerbindenView'),
    meta: { title: 'Outlook verbinden', layout: 'bare' },
  },
  {
    path: '/qr',
    name: 'qr-bestaetigen',
    component: screen('QrBestaetigenView'),
    meta: { title: 'Anmeldung bestätigen', layout: 'bare' },
  },
  {
    path: '/login',
    name: 'login',
    component: screen('LoginView'),
    meta: { title: 'Anmelden', public: true, layout: 'bare' },
  },
  {
    path: '/f/:token',
    name: 'web-formular',
    component: screen('PublicFormView'),
    meta: { title: 'Formular', public: true, layout: 'bare' },
  },
  {
    path: '/eltern/:token',
    name: 'eltern',
    component: screen('ElternView'),
    meta: { title: 'Eltern', public: true, layout: 'bare' },
  },
  {
    path: '/einladung/:token',
    name: 'einladung',
    component: screen('EinladungView'),
    meta: { title: 'Einladung', public: true, layout: 'bare' },
  },
  {
    path: '/registrieren',
    name: 'registrieren',
    component: screen('RegistrierenView'),
    meta: { title: 'Firma anlegen', public: true, layout: 'bare' },
  },
  {
    path: '/e-rechnung-pruefen',
    name: 'e-rechnung-pruefen',
    component: screen('EInvoiceCheckView'),
    meta: { title: 'E-Rechnung prüfen', public: true, layout: 'bare' },
  },
  {
    path: '/demo',
    name: 'demo',
    component: screen('DemoView'),
    meta: { title: 'Demo', public: true, layout: 'bare' },
  },
  {
    path: '/s/:token',
    name: 'freigabe-link',
    component: screen('ShareLinkView'),
    meta: { title: 'Geteilt', public: true, layout: 'bare' },
  },
]

/** Settings, mailbox, calendar, notifications, team, actions and the developer pages. */
export const areaRoutes: RouteRecordRaw[] = [
  {
    path: '/einstellungen',
    name: 'einstellungen',
    component: screen('EinstellungenView'),
    meta: { title: 'Einstellungen' },
  },
  {
    path: '/einstellungen/firma',
    name: 'firma',
    component: screen('EinstellungenView'),
    meta: { title: 'Firmendaten' },
  },
  {
    path: `/einstellungen/:seite(${companyPageAside.join('|')})`,
    name: 'einstellungen-seite',
    component: screen('EinstellungenView'),
    meta: { title: 'Einstellungen' },
  },
  { path: '/einstellungen/:rest(.*)', redirect: '/einstellungen' },
  { path: '/postfach', name: 'postfach', component: screen('PostfachView'), meta: { title: 'Postfach' } },
  { path: '/kalender', name: 'kalender', component: screen('KalenderView'), meta: { title: 'Kalender' } },
  {
    path: '/ereignisse',
    name: 'ereignisse',
    component: screen('EreignisseView'),
    meta: { title: 'Ereignisse' },
  },
  { path: '/zeitplan', name: 'zeitplan', redirect: toAutomations('zeitplan') },
  { path: '/team', name: 'team', component: screen('TeamView'), meta: { title: 'Team' } },
  {
    path: '/team/:channelId',
    name: 'team-kanal',
    component: screen('TeamView'),
    meta: { title: 'Team', hideNav: true },
  },
  { path: '/aktionen', name: 'aktionen', component: screen('AktionenView'), meta: { title: 'Aktionen' } },
  {
    path: '/aktionen/neu',
    name: 'aktion-neu',
    component: screen('AktionenView'),
    meta: { title: 'Neue Aktion' },
  },
  { path: '/aktionen/:id', name: 'aktion', component: screen('AktionenView'), meta: { title: 'Aktion' } },
  {
    path: '/entwickler/handbuch',
    name: 'dev-handbuch',
    component: screen('HandbuchView'),
    meta: { title: 'Entwickler-Handbuch', hideNav: true },
    beforeEnter: developersOnly,
  },
  {
    path: '/entwickler/speicher',
    name: 'dev-speicher',
    component: screen('SpeicherView'),
    meta: { title: 'Speicherorte' },
    beforeEnter: developersOnly,
  },
  {
    path: '/entwickler/betrieb',
    name: 'dev-betrieb',
    component: screen('BetriebView'),
    meta: { title: 'Betrieb' },
    beforeEnter: developersOnly,
  },
]

/** Base routes, less those that an area route replaces by name or path, then the area routes, each once. */
export function mergeRoutes(
  base: readonly RouteRecordRaw[],
  area: readonly RouteRecordRaw[],
): RouteRecordRaw[] {
  // A route name may be a symbol or missing. `String` makes names comparable, and nameless routes
  // add nothing, so two of them never count as the same.
  const areaNames = new Set(area.flatMap(({ name }) => (name ? [String(name)] : [])))
  // Paths are compared as written, not by what they match: `/x/:id` and `/x/:token` count as
  // different.
  const areaPaths = new Set(area.map(({ path }) => path))
  // One match is enough to drop a base route, by name or by path. The name is tested for presence
  // first, so a nameless base route can fall by its path alone.
  const kept = base.filter(({ name, path }) => !(name && areaNames.has(String(name))) && !areaPaths.has(path))

  // These two sets fill up while the filter below runs and hold what the area routes accepted so
  // far have claimed.
  const names = new Set<string>()
  const paths = new Set<string>()
  // The filter depends on its order: the first area route to claim a name or path keeps it, and
  // later ones with either are dropped.
  const taken = area.filter(({ name, path }) => {
    // Both checks come before anything is recorded, so a dropped route claims nothing. After `/x`
    // named `a`, a route `/x` named `z` falls, but `z` stays free for another path.
    if (paths.has(path) || (name && names.has(String(name)))) return false
    paths.add(path)
    if (name) names.add(String(name))
    return true
  })
  // The surviving base routes keep their order and come first. A replacing area route stands in
  // the area part, not where the base route was.
  return [...kept, ...taken]
}

/**
 * The trailing `*` lets the parameter span several segments, so an address such as `/a/b/c` is
 * caught as well as `/a`.
 */
export const CATCH_ALL = '/:pathMatch(.*)*'

/**
 * The catch-all is added after merging, so no area route can push it out. The router ranks it
 * below more specific paths, so it takes what nothing else matches.
 */
export const routes: RouteRecordRaw[] = [
  ...mergeRoutes(baseRoutes, areaRoutes),
  { path: CATCH_ALL, redirect: '/' },
]

/** The form for a new action, filled with a question that was worth keeping. */
export function newActionRoute(prompt: string, title?: string): RouteLocationRaw {
  // A missing title and one of blanks both become an empty string here, which the query below
  // treats as no title.
  const shortTitle = cutText(title?.trim() ?? '', 70)
  // The key `title` is left out rather than sent empty. The prompt goes in uncut, whatever its
  // length.
  return {
    name: ROUTE_ACTION_NEW,
    query: { prompt, ...(shortTitle ? { title: shortTitle } : {}) },
  }
}

/** Where the first look at `/` leads: the user's start area, unless the address asks for something itself. */
export function startPathRedirect(
  target: Pick<RouteLocation, 'path' | 'query'>,
  isFirst: boolean,
  startPath?: string,
): string | null {
  // `null` means stay. A query at `/` already asks for something, so `/?kamera=1` is left alone
  // even at the first look, and so is any path other than `/`.
  if (!isFirst || target.path !== '/' || Object.keys(target.query).length > 0) return null
  // A start area of `/` must give `null`, since redirecting `/` to itself would go round in
  // circles. An empty or missing one does the same.
  return startPath && startPath !== '/' ? startPath : null
}

/** An address of this app and nothing else: what a link carries must not lead a fresh sign-in elsewhere. */
export function safeRedirect(value: unknown, fallback = '/'): string {
  // A parameter that occurs twice in an address arrives as a list; the first value counts and the
  // others are ignored.
  const path: unknown = Array.isArray(value) ? value[0] : value
  // One leading slash is not enough: browsers read `//host` as another site and treat a backslash
  // like a slash, so the second character is checked too. Paths that begin with `/login` are
  // refused because they would lead a finished sign-in back to the sign-in.
  const isOwn = typeof path === 'string' && path.startsWith('/') && !/^\/[/\\]|^\/login/.test(path)
  // Anything that is not a string, such as `undefined` without the parameter, also ends at the
  // fallback.
  return isOwn ? path : fallback
}

/** Where a sign-in leads. A session that ran out names whose address it was: it may hold what that user searched for. */
export function pathAfterSignIn(redirect: unknown, userId: string | undefined): string {
  // The router keeps the `state` given to a navigation in the browser's history entry, so `leftBy`
  // survives a reload and does not show in the address. The state can be `null`, hence the `?.`.
  const leftBy: unknown = history.state?.leftBy
  // Without `leftBy`, or when the same user returns, the redirect is checked and followed. If
  // `anna` was signed out at `/suche?q=x` and `ben` signs in, he gets `/` and not her search.
  return leftBy && leftBy !== userId ? '/' : safeRedirect(redirect)
}
