// All checks, on a fresh clone, too: npm test
import { spawnSync } from 'node:child_process'
import { findChromium } from './chromium.mjs'
import { installPackages, run } from './install.mjs'
import { PROJECTS, runSideBySide, typeCheck } from './steps.mjs'

function needChromium() {
  if (findChromium()) return
  // Where `getuid` doesn't exist, as on Windows, the optional call gives `undefined`; where
  // `apt-get` is missing, `spawnSync` gives a null status instead of throwing. Both lead to the
  // message below.
  if (process.getuid?.() === 0 && spawnSync('apt-get', ['--version']).status === 0) {
    console.log('Installing Chromium for the browser tests …')
    run('apt-get', ['update', '-qq'])
    run('apt-get', ['install', '-y', '-qq', 'chromium-headless-shell'], {
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
    if (findChromium()) return
  }
  console.error('The browser tests need Chromium: install it, or name it in the variable CHROMIUM.')
  process.exit(1)
}

installPackages()
// Comes before the checks, so that a missing browser ends the run at once and not after them.
needChromium()

const script = (name) => ['npm', 'run', '--silent', name]

await runSideBySide({
  Lint: script('lint'),
  Format: script('format:check'),
  Imports: script('imports'),
  Colours: script('contrast'),
  Sizes: script('size'),
  ...Object.fromEntries(PROJECTS.map((project) => [`Types of ${project}`, typeCheck(project)])),
})
// One after the other: `run` ends the process at the first failure, so the browser tests start
// only once the unit tests have passed.
for (const [title, name] of [
  ['Unit tests', 'unit'],
  ['Browser tests', 'e2e'],
]) {
  console.log(`\n── ${title}`)
  run('npm', ['run', '--silent', name])
}
