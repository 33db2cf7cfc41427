import type { Measurement } from './measurement.ts'

const name = process.argv[2]
const { default: measure } = (await import(`./${name}.bench.ts`)) as { default: () => Promise<Measurement[]> }

console.log(`\n${name}`)
for (const { what, value, unit, limit } of await measure()) {
  const figure = Number.isInteger(value) ? String(value) : value.toFixed(value < 10 ? 2 : 1)
  console.log(
    `  ${what.padEnd(58)} ${figure.padStart(9)} ${unit}${limit === undefined ? '' : `   (aim: ${limit})`}`,
  )
}
process.exit(0)
