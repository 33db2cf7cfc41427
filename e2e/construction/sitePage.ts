import type { APIRequestContext, Page } from '@playwright/test'
import type { CaseRecord } from '@vandrel/shared/wire/cases'

/** The id of the job in full swing. */
export async function siteId(api: APIRequestContext): Promise<string> {
  const projects: CaseRecord[] = await (await api.get('/api/cases')).json()
  return projects.find(({ name }) => name === 'Praxis Lindner')!.id
}

/** A section of the construction tab. */
export async function openSection(page: Page, tab: string, label = tab) {
  await page.getByRole('tab', { name: tab }).click()
  return page.getByRole('region', { name: label })
}
