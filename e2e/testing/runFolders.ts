import { join } from 'node:path'

const run = process.env.VANDREL_TEST_RUN
if (!run) throw new Error('Start the browser tests with "npm run e2e": it builds the client for them.')

/** What belongs to this run of the browser tests alone. */
export const runFolders = {
  client: join(run, 'client'),
  /** The demo firm as it begins; every test works on a copy. */
  demoData: join(run, 'demo'),
  results: join(run, 'results'),
}
