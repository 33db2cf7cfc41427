// Measures, and prints what it measured: npm run bench [name …]
import { spawnSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { installPackages, root, run } from './install.mjs'

const wanted = process.argv.slice(2)
const names = readdirSync(join(root, 'bench'))
  .filter((file) => file.endsWith('.bench.ts'))
  .map((file) => file.slice(0, -'.bench.ts'.length))
  .filter((name) => wanted.length === 0 || wanted.includes(name))

installPackages()
run('npm', ['run', 'build', '--silent'], { env: { ...process.env, VANDREL_DESIGN_PAGE: '1' } })

let failed = false
for (const name of names) {
  const { status } = spawnSync('npx', ['tsx', 'bench/run.ts', name], { cwd: root, stdio: 'inherit' })
  failed ||= status !== 0
}
if (failed) process.exit(1)
