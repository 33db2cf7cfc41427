/*
 * Searches the text of the .vue and .css files under the parent folder, and names the offenders
 * when it fails.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'

const SOURCES = join(import.meta.dirname, '..')

// The browser tests run in Chromium alone, which takes the shorthand.
it('draws underlines with longhands: WebKit drops a shorthand that holds a thickness', () => {
  // Matches `text-decoration: underline 2px`, but not `text-decoration-thickness: 2px`, as the
  // colon must follow the shorthand's name directly.
  const withShorthand = readdirSync(SOURCES, { recursive: true, encoding: 'utf8' })
    .filter((name) => /\.(vue|css)$/.test(name))
    .filter((name) =>
      /text-decoration:[^;]*(\d(px|em)|-width\))/.test(readFileSync(join(SOURCES, name), 'utf8')),
    )
  expect(withShorthand).toEqual([])
})
