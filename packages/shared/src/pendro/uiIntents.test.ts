/*
 * Checks how an untrusted intent of the assistant becomes either a cleaned copy or null, and how a
 * cleaned one becomes a link. The cases go action by action: navigate, open_canvas, spotlight and
 * appearance. Each of them has its own rules for the target.
 */
import { describe, expect, it } from 'vitest'
import { guideSpotById } from './guideSpots'
import { uiIntentHref, validateUiIntent } from './uiIntents'

/**
 * In capitals on purpose of the cases below: navigate keeps the id as written, while open_canvas
 * puts it in lower case.
 */
const ID = '0B9F3C1E-52AA-4E0B-9D2F-AA10BB20CC30'

describe('navigate', () => {
  const navigate = (target: unknown, query?: unknown) =>
    validateUiIntent({ action: 'navigate', target, query })

  it.each([
    ['/', '/'],
    [' /heute/ ', '/heute'],
    [`/dokument/${ID}`, `/dokument/${ID}`],
  ])('leads to "%s"', (target, cleaned) => {
    expect(navigate(target)).toEqual({ action: 'navigate', target: cleaned })
  })

  // The path with 295 extra slashes is 301 characters long. It is refused although it would shrink
  // to `/heute`, so the length counts before the slashes are cut.
  it.each([
    '/heute?x=1',
    '/heute#top',
    '/heu te',
    '/Heute',
    '//evil',
    '/\\evil',
    'heute',
    'javascript:alert(1)',
    '/dokument/123',
    `/dokument/${ID}/extra`,
    `/heute${'/'.repeat(295)}`,
    '',
    7,
  ])('never leads to "%s"', (target) => {
    expect(navigate(target)).toBeNull()
  })

  // An emoji takes two UTF-16 units. After 199 letters a plain cut at 200 would keep its first
  // half, so the whole character goes.
  it.each([
    ['numbers and texts', { q: 2024, folder: ' Bau ' }, { q: '2024', folder: 'Bau' }],
    ['line breaks as blanks', { q: 'a\r\nb' }, { q: 'a b' }],
    ['at most 200 characters', { type: 'x'.repeat(250) }, { type: 'x'.repeat(200) }],
    ['no half of a character', { q: `${'x'.repeat(199)}😀` }, { q: 'x'.repeat(199) }],
    ['no lone half either', { q: 'a\ud83d' }, { q: 'a' }],
    [
      'nothing that leads away',
      { q: 'siehe HTTPS://evil', status: ' JavaScript:x', type: 'a' },
      { type: 'a' },
    ],
    ['only keys of the screen', { page: '2', toString: 'x' }, undefined],
    ['no other values', { q: true, type: null, status: ['x'], from: ' ' }, undefined],
    ['no list', ['q'], undefined],
  ])('lets a query set %s', (_case, query, cleaned) => {
    expect(navigate('/ablage', query)).toEqual({
      action: 'navigate',
      target: '/ablage',
      ...(cleaned && { query: cleaned }),
    })
  })
})

describe('open_canvas', () => {
  it('opens a thing by kind and id', () => {
    const intent = { action: 'open_canvas', target: `draft:${ID}`, text: '  Dein\n Entwurf ' }
    expect(validateUiIntent(intent)).toEqual({
      action: 'open_canvas',
      target: `draft:${ID.toLowerCase()}`,
      text: 'Dein Entwurf',
    })
  })

  it.each([`Document:${ID}`, 'document:', `draft:${ID}:x`, `mail:${ID}`, ID])('refuses "%s"', (target) => {
    expect(validateUiIntent({ action: 'open_canvas', target })).toBeNull()
  })
})

describe('spotlight', () => {
  // `views` has no route of its own, hence the empty link in the last case.
  it.each([
    ['the route of the spot', 'composer', undefined, '/'],
    ['its own route, trimmed', 'views', ' /heute ', '/heute'],
    ['the route of the spot for one that nobody knows', 'composer', '/nirgendwo', '/'],
    ['no route where there is none', 'views', undefined, ''],
  ])('opens %s', (_case, target, route, href) => {
    const intent = validateUiIntent({ action: 'spotlight', target, route })
    expect(intent).toMatchObject({ target, text: guideSpotById(target)?.text })
    expect(intent && uiIntentHref(intent)).toBe(href)
  })

  it('shows the text it is given, cut between characters, and no spot that is not registered', () => {
    // 299 letters and an emoji make 301 units; a cut at 300 would split the emoji.
    const intent = { action: 'spotlight', target: 'views', text: `${'x'.repeat(299)}😀` }
    expect(validateUiIntent(intent)).toEqual({ ...intent, text: 'x'.repeat(299) })
    expect(validateUiIntent({ action: 'spotlight', target: 'Views' })).toBeNull()
  })
})

// A repeated key keeps its first place but takes its last value: 110 gives way to 125, still ahead
// of the theme. One bad or empty part refuses the whole target.
it.each([
  ['theme=dark;textScale=110', 'theme=dark;textScale=110'],
  ['textScale=110.0;theme=dark;textScale=125', 'textScale=125;theme=dark'],
  ['theme=dark;', null],
  ['theme=sepia', null],
  ['fontSize=2', null],
  ['', null],
])('reads the appearance "%s" as "%s"', (target, cleaned) => {
  const intent = validateUiIntent({ action: 'appearance', target, text: 'dunkel' })
  // The given text "dunkel" is dropped from the result.
  expect(intent).toEqual(cleaned && { action: 'appearance', target: cleaned })
})

it.each([null, undefined, [], 'navigate', { target: '/' }, { action: 'delete', target: '/' }])(
  'refuses %j without raising',
  (received) => {
    expect(validateUiIntent(received)).toBeNull()
  },
)

it('encodes what a link carries', () => {
  // This query has not been through validation. `encodeURIComponent` throws on a lone surrogate,
  // so the link builder must remove it itself.
  const query = { q: 'Bäcker & Co', type: 'a\ud83d' }
  expect(uiIntentHref({ action: 'navigate', target: '/suche', query })).toBe(
    '/suche?q=B%C3%A4cker%20%26%20Co&type=a',
  )
  expect(uiIntentHref({ action: 'appearance', target: 'theme=dark' })).toBe('')
})
