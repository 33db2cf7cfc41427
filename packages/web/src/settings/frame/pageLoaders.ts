import { defineAsyncComponent, type Component } from 'vue'
import { byFileName } from '@/platform/byFileName'
import { SETTINGS_PAGE_IDS } from '@/router/settingsPages'

/** `uebersicht` or the id of a registered page. */
export type SettingsPageId = string

export const OVERVIEW_ID = 'uebersicht'

// The build reads these patterns as text, so they can't be made from the registry.
const loaderOf = byFileName(
  import.meta.glob<Component>([
    '../../**/{Uebersicht,Persoenlich,Darstellung,Sprache,Benachrichtigungen,Konto}Page.vue',
    '../../**/{Tastenkuerzel,Hilfe,Geraet,Pendro,Zeitplan,Aktionen,Ki,LokaleKi}Page.vue',
    '../../**/{Microsoft,MailEingang,Schnittstellen,KiZugang,VerbundeneApps,TeamsSlack,Peppol}Page.vue',
    '../../**/{Team,Abwesenheiten,KiAbo,Firma,Steuerberater,Daten,Archiv,Dokumentarten}Page.vue',
    '../../**/{Onboarding,Pakete,Wortschatz}Page.vue',
    '../../**/KanzleiSettings.vue',
  ]),
)

/** `lokale-ki` is shown by `LokaleKiPage.vue`, in whichever room it lies. */
export function pageFileName(id: SettingsPageId): string {
  if (id === 'kanzlei') return 'KanzleiSettings'
  return `${id.replace(/(?:^|-)([a-z])/g, (_, letter: string) => letter.toUpperCase())}Page`
}

/** The screen of every page, loaded when it is first shown. */
export const SETTINGS_PAGE_LOADERS: Readonly<Record<SettingsPageId, Component>> = Object.fromEntries(
  [OVERVIEW_ID, ...SETTINGS_PAGE_IDS].map((id) => [id, defineAsyncComponent(loaderOf(pageFileName(id)))]),
)
