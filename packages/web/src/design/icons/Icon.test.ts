/*
 * Covers the icons from the name to the drawn frame: `Icon` draws what it is given by name or as a
 * definition, the registry resolves names and aliases, and `iconViewBox` computes the box around
 * the paths. The first test waits until a late icon has arrived, and then expects other names to
 * be drawn right at mounting.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { iconViewBox } from './iconFrame'
import Icon from './Icon.vue'
import type { IconDefinition } from './iconTable'

const drawnName = (props: { name?: string; icon?: IconDefinition }) =>
  mount(Icon, { props }).attributes('data-icon')

it('waits for an icon of a later screen, then knows every name', async () => {
  const early = mount(Icon, { props: { name: 'dumpster' } })
  // Until the icon is there, none is named, not even the question mark for unknown names.
  expect(early.attributes('data-icon')).toBeUndefined()
  await vi.waitFor(() => expect(early.attributes('data-icon')).toBe('dumpster'), 4_000)

  expect.soft(drawnName({ name: 'Settings' })).toBe('gear')
  expect.soft(drawnName({ name: 'Square' })).toBe('stop')
  // `toString` and `constructor` are inherited by every plain object, so a careless lookup would
  // find something under them.
  for (const unknown of ['no-such-icon', '', undefined, 'toString', 'constructor']) {
    expect.soft(drawnName({ name: unknown }), String(unknown)).toBe('circle-question')
  }
})

it('holds the registry complete for whoever asks it', async () => {
  const { SOLID_ICONS, REGULAR_ICONS, ICON_ALIASES, hasIcon, resolveIcon } = await import('./iconRegistry')
  expect(Object.keys(SOLID_ICONS)).toHaveLength(312)
  expect(Object.keys(REGULAR_ICONS)).toHaveLength(52)
  expect(Object.values(ICON_ALIASES).filter((name) => !hasIcon(name))).toEqual([])
  // An alias such as `Settings` does not count as an icon of its own.
  expect(['gear', 'Settings', 'align-left', 'constructor'].map(hasIcon)).toEqual([true, false, false, false])

  expect(resolveIcon('Clock', 'regular')).toBe(REGULAR_ICONS.clock)
  // Without a regular drawing the solid one is taken.
  expect(resolveIcon('truck', 'regular')).toBe(SOLID_ICONS.truck)
})

it('gives the editor its icons by short keys', async () => {
  const { EDITOR_ICONS } = await import('./editorIcons')
  expect(Object.values(EDITOR_ICONS)).toHaveLength(92)
  expect(Object.values(EDITOR_ICONS).every((icon) => icon?.path)).toBe(true)
  // A given definition goes before the name.
  expect(drawnName({ icon: EDITOR_ICONS.sup, name: 'gear' })).toBe('superscript')
})

// The icon sits in the middle of its box: 640 + 2 × 13.33 and 512 + 2 × 77.33 both give about
// 666.67. The aspect is the width of the box by its height, as in 794.67 / 666.67 = 1.192.
it.each([
  ['a square icon', 512, true, '-36.57 -36.57 585.14 585.14', 1],
  ['a wide icon in a square box', 640, true, '-13.33 -77.33 666.67 666.67', 1],
  ['a wide icon in its own width', 640, false, '-77.33 -77.33 794.67 666.67', 1.192],
  ['a narrow icon in its own width', 384, false, '-36.57 -36.57 457.14 585.14', 0.78125],
])('frames %s', (_case, width, fixed, viewBox, aspect) => {
  const frame = iconViewBox({ name: 'x', style: 'solid', width, height: 512, path: ['M0', 'M1'] }, fixed)
  expect(frame.viewBox).toBe(viewBox)
  expect(frame.aspect).toBeCloseTo(aspect, 10)
  // Of two paths the first is drawn faintly, the second in full.
  expect(frame.paths).toEqual([{ d: 'M0', opacity: 0.4 }, { d: 'M1' }])
})

it('is sized by number or CSS length and named only when labelled', () => {
  const wide = { name: 'wide', style: 'solid', width: 640, height: 512, path: 'M0' } as const
  const numbered = mount(Icon, { props: { icon: wide, fixedWidth: false } })
  // 24 × 1.192 gives 28.61.
  expect(numbered.attributes()).toMatchObject({ width: '28.61', height: '24', 'aria-hidden': 'true' })

  const measured = mount(Icon, {
    props: { icon: wide, fixedWidth: false, size: '1.5em' },
    attrs: { 'aria-label': 'Weit', style: 'color: red' },
  })
  expect(measured.attributes()).toMatchObject({ height: '1.5em', role: 'img', 'aria-label': 'Weit' })
  // A CSS length can't be multiplied beforehand, so the width moves from the attribute to a `calc`
  // in the style, beside the caller's own style.
  expect(measured.attributes('width')).toBeUndefined()
  expect(measured.attributes('aria-hidden')).toBeUndefined()
  expect(measured.attributes('style')).toContain('width: calc(1.5em * 1.1920)')
  expect(measured.attributes('style')).toContain('color: red')
})
