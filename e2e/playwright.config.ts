import { defineConfig, devices } from '@playwright/test'
import { findChromium } from '../scripts/chromium.mjs'
import { runFolders } from './testing/runFolders'

// The servers of the tests run in these processes, and their day must be the browser's, also around midnight.
process.env.TZ = 'Europe/Berlin'

export default defineConfig({
  testDir: '.',
  testMatch: '**/*.test.ts',
  outputDir: runFolders.results,
  globalSetup: './testing/seedDemoData.ts',
  fullyParallel: true,
  workers: process.env.CI ? 4 : undefined,
  // One of hundreds may lose a race on a busy machine. The list calls it "flaky" then: mend it all the same.
  retries: 1,
  // Generous, for a busy machine: only a failing test waits this long.
  timeout: 240_000,
  expect: { timeout: 40_000 },
  reporter: [['list']],
  use: {
    ...devices['Desktop Chrome'],
    viewport: { width: 1440, height: 900 },
    locale: 'de-DE',
    timezoneId: 'Europe/Berlin',
    // A worker fetches the whole app for each test, and hides requests from `page.route`. Who works offline allows it.
    serviceWorkers: 'block',
    screenshot: 'only-on-failure',
    // Recording costs every test a good part of its time: after a failure, run that test with `--trace on`.
    trace: 'off',
    launchOptions: { executablePath: findChromium() },
  },
  projects: [
    { name: 'app', testIgnore: '**/e2e/kit/**' },
    { name: 'kit', testDir: 'kit' },
  ],
})
