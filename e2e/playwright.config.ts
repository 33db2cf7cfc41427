import { defineConfig, devices } from '@playwright/test'
import { findChromium } from '../scripts/chromium.mjs'

/** E2E_URL runs the tests against a client that is already being served, such as a development server. */
const served = process.env.E2E_URL
const port = Number(process.env.E2E_PORT ?? 8790)

export default defineConfig({
  testDir: '.',
  testMatch: '**/*.test.ts',
  outputDir: '../test-results',
  fullyParallel: true,
  workers: process.env.CI ? 4 : undefined,
  retries: 0,
  timeout: 60_000,
  reporter: [['list']],
  use: {
    baseURL: served ?? `http://127.0.0.1:${port}`,
    locale: 'de-DE',
    timezoneId: 'Europe/Berlin',
    trace: 'retain-on-failure',
    launchOptions: { executablePath: findChromium() },
  },
  projects: [
    { name: 'chromium', use: { ...devices['Desktop Chrome'], viewport: { width: 1440, height: 900 } } },
  ],
  webServer: served
    ? undefined
    : {
        command: `npx tsx packages/local-server/src/main.ts --port ${port} --data .data/e2e --fresh --client packages/web/dist`,
        cwd: '..',
        url: `http://127.0.0.1:${port}/api/health`,
        reuseExistingServer: false,
      },
})
