/*
 * Checks how typed sign-in text is classified, and that names proposed from a firm slug and a
 * person's name are accepted by `isLoginName` themselves.
 */
import { expect, it } from 'vitest'
import { classifyLoginInput, isLoginName, loginNameFromName } from './loginNames'

it.each([
  ['ab', 'invalid'],
  ['abc', 'legacy'],
  ['a.b', 'login'],
  [' Firma.Vorname.Nachname ', 'login'],
  ['a.b.c.d', 'invalid'],
  ['firma..name', 'invalid'],
  ['anna berger', 'invalid'],
  ['anna@firma.de', 'email'],
  ['anna@firma', 'invalid'],
  ['anna@@firma.de', 'invalid'],
  ['anna@firma..de', 'invalid'],
])('takes "%s" for %s', (text, kind) => {
  expect(classifyLoginInput(text)).toBe(kind)
})

// The last row reaches the limit: the firm is cut to 20 characters, and the whole to 40, which
// leaves "oberhub" of the surname. "Bo" is under three characters and gets ".team".
it.each([
  ['holzbau-kessler-a1b2c3', 'Jürgen Groß', 'holzbaukessler.juergen.gross'],
  ['holzbau', 'Anna Maria von Berg', 'holzbau.anna.berg'],
  ['holzbau', 'Łucja Yıldız', 'holzbau.lucja.yildiz'],
  ['', 'Bo', 'firma.bo.team'],
  ['24h-service', '123', 'hservice.person'],
  [
    'eine-sehr-lange-firma-mit-namen',
    'Maximiliane Oberhuber-Weidenfeld',
    'einesehrlangefirmami.maximiliane.oberhub',
  ],
])('proposes a login name at %s for %s', (slug, name, expected) => {
  const proposal = loginNameFromName(slug, name)
  expect(proposal).toBe(expected)
  expect(isLoginName(proposal)).toBe(true)
})
