// All checks, on a fresh clone, too: npm test
import { spawnSync } from 'node:child_process'
import { findChromium } from './chromium.mjs'
import { installPackages, run } from './install.mjs'

function needChromium() {
  if (findChromium()) return
  if (process.getuid?.() === 0 && spawnSync('apt-get', ['--version']).status === 0) {
    console.log('Installing Chromium for the browser tests …')
    run('apt-get', ['update', '-qq'])
    run('apt-get', ['install', '-y', '-qq', 'chromium'], {
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
    if (findChromium()) return
  }
  console.error('The browser tests need Chromium: install it, or name it in the variable CHROMIUM.')
  process.exit(1)
}

installPackages()
needChromium()

const steps = [
  ['Lint', 'lint'],
  ['Format', 'format:check'],
  ['Imports', 'imports'],
  ['Colours', 'contrast'],
  ['Types', 'types'],
  ['Unit tests', 'unit'],
  ['Build', 'build'],
  ['First load', 'size'],
  ['Browser tests', 'e2e'],
]
for (const [title, script] of steps) {
  const begin = Date.now()
  console.log(`\n── ${title}`)
  run('npm', ['run', '--silent', script], { env: { ...process.env, VANDREL_DESIGN_PAGE: '1' } })
  console.log(`   ${((Date.now() - begin) / 1000).toFixed(1)} s`)
}
