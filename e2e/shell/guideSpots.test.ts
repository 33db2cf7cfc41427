/*
 * Opens the screens on which the guide spots are expected and checks that an element carrying the
 * spot's id in data-guide can be seen there.
 */
import { GUIDE_SPOTS } from '@vandrel/shared'
import { expect, test } from '../testing/fixtures'

/** They show with an open folder or project, or in a firm of another trade. */
const NEEDING_MORE = ['ablage-ordner-menue', 'ablage-wer-sieht', 'projekt-zonen', 'fristen-neu']
const TEAM_VIEW = ['team-urlaub', 'team-krank']

test('every place that the assistant points at is on the screen that is opened for it', async ({
  page,
  signIn,
}) => {
  await signIn()
  const marks = GUIDE_SPOTS.filter(({ route, id }) => route && !NEEDING_MORE.includes(id)).map(
    ({ route, id }) => ({ id, route: TEAM_VIEW.includes(id) ? '/kalender?ansicht=team' : route! }),
  )
  // The Set opens a route shared by several spots once, and they are checked on that one load.
  for (const route of new Set(marks.map((mark) => mark.route))) {
    await page.goto(route)
    for (const { id } of marks.filter((mark) => mark.route === route))
      await expect(page.locator(`[data-guide="${id}"]:visible`).first(), id).toBeVisible()
  }
})
