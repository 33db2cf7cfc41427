// Builds the client and runs the browser tests: npm run e2e [-- e2e/archive --project app …]
// Each run has a folder of its own for build, data and pictures, so that two can run at once.
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { root, run } from './install.mjs'

mkdirSync(join(root, 'test-results'), { recursive: true })
const folder = mkdtempSync(join(root, 'test-results/run-'))
const env = { ...process.env, VANDREL_DESIGN_PAGE: '1', VANDREL_TEST_RUN: folder }

const output = ['--outDir', join(folder, 'client'), '--bypass-lock', '--emptyOutDir', '--logLevel', 'warn']
run('npx', ['vite', 'build', 'packages/web', ...output], { env })
run('npx', ['playwright', 'test', '-c', 'e2e/playwright.config.ts', ...process.argv.slice(2)], { env })
rmSync(folder, { recursive: true }) // a failed run has ended above, and leaves its pictures
