/*
 * Runs the benchmark named by the first argument and writes its measurements as JSON to the
 * second.
 */
import { writeFileSync } from 'node:fs'
import type { Measurement } from './measurement.ts'

const [, , name, file] = process.argv
const { default: measure } = (await import(`./${name}.bench.ts`)) as { default: () => Promise<Measurement[]> }
writeFileSync(file!, JSON.stringify(await measure()))
process.exit(0)
