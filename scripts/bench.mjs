// Measures, and prints one table of all that it measured: npm run bench [name …]
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { installPackages, root, run } from './install.mjs'
import { measureScreens } from './screenSizes.mjs'

/**
 * Has no bench file of its own; joined to the names, it can be asked for like the others.
 */
const SIZES = 'sizes'

const wanted = process.argv.slice(2)
const names = readdirSync(join(root, 'bench'))
  .filter((file) => file.endsWith('.bench.ts'))
  .map((file) => file.slice(0, -'.bench.ts'.length))
  .concat(SIZES)
  .filter((name) => wanted.length === 0 || wanted.includes(name))

installPackages()
// The variable makes the build include the design page, if there is one.
run('npm', ['run', 'build', '--silent'], { env: { ...process.env, VANDREL_DESIGN_PAGE: '1' } })

const folder = mkdtempSync(join(tmpdir(), 'vandrel-figures-'))
/**
 * These run side by side. The others follow one at a time, so that they don't compete for the
 * machine and distort each other's figures.
 */
const countsLosses = (name) => /Faults|Queue$/.test(name)
const rows = (await Promise.all(names.filter(countsLosses).map(rowsOf))).flat() // mostly they wait for the bad line
for (const name of names) if (!countsLosses(name)) rows.push(...(await rowsOf(name)))
rmSync(folder, { recursive: true })
printTable([['', 'figure', 'measured', 'aim', ''], ...rows])
// A missed aim shows in the table but leaves the exit code alone; a measurement that ended with an
// error sets it to 1.
if (rows.some((row) => row.at(-1) === 'failed')) process.exitCode = 1

async function rowsOf(name) {
  console.log(`${name} …`)
  const figures = await (name === SIZES ? screenFigures() : measure(name))
  return (figures ?? [{ what: 'Ended with an error, see above', isFailed: true }]).map(rowOf(name))
}

/** Each measurement runs in a process of its own: what it leaves behind slows no other. */
async function measure(name) {
  // The child gets this path as an argument and leaves its figures there, since its output goes
  // straight to the terminal.
  const file = join(folder, `${name}.json`)
  const [status] = await once(
    spawn('npx', ['tsx', 'bench/run.ts', name, file], { cwd: root, stdio: 'inherit' }),
    'exit',
  )
  // Undefined becomes a failed row in rowsOf, so one broken measurement doesn't stop the rest.
  return status === 0 ? JSON.parse(readFileSync(file, 'utf8')) : undefined
}

async function screenFigures() {
  const screens = await measureScreens()
  // Compares shares of the budget, not sizes: 90 of 100 KB is fuller than 150 of 200.
  const fullest = screens.reduce((one, other) =>
    other.size / other.budget > one.size / one.budget ? other : one,
  )
  return [
    {
      what: `Screens over their budget, of ${screens.length}`,
      value: screens.filter(({ problems }) => problems.length > 0).length,
      unit: '',
      limit: 0,
    },
    { what: `The fullest, ${fullest.name}`, value: fullest.size, unit: 'KB', limit: fullest.budget },
  ]
}

/**
 * Returns a mapper that gives five cells in every case, as the header has; printTable measures
 * each column by the header's count. Without a limit, aim and verdict stay empty.
 */
function rowOf(name) {
  return ({ what, value, unit, limit, isFailed }) => {
    if (isFailed) return [name, what, '', '', 'failed']
    const verdict = value <= limit ? 'ok' : 'missed'
    return [
      name,
      what,
      `${shorten(value)} ${unit}`.trim(),
      ...(limit === undefined ? ['', ''] : [shorten(limit), verdict]),
    ]
  }
}

function shorten(value) {
  // Whole numbers stay as they are; 3.14159 becomes 3.14 and 12.34 becomes 12.3.
  return Number.isInteger(value) ? String(value) : value.toFixed(value < 10 ? 2 : 1)
}

function printTable(rows) {
  const widths = rows[0].map((_, column) => Math.max(...rows.map((row) => row[column].length)))
  console.log()
  for (const row of rows)
    console.log(
      row
        .map((cell, column) => cell.padEnd(widths[column]))
        .join('  ')
        .trimEnd(),
    )
}
