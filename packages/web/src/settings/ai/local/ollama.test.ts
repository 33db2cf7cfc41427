// @vitest-environment node
import { expect, it, onTestFinished, vi } from 'vitest'
import { refuse, startTestServer, type Answer } from '@/testing/testServer'
import { blockedBySecurePage, normalizeOllamaUrl, probeOllama } from './ollama'

// `blockedBySecurePage` reads `location.protocol` by default, which Node doesn't provide; with
// http the probes below aren't blocked.
vi.stubGlobal('location', { protocol: 'http:' })

it.each([
  [' 192.168.1.20/ ', 'http://192.168.1.20:11434'],
  ['HTTP://Werkstatt/ki/?a=1', 'http://werkstatt:11434/ki'],
  ['werkstatt:80', 'http://werkstatt:80'],
  ['[::1]:8080', 'http://[::1]:8080'],
  ['https://ki.example', 'https://ki.example'],
  ['[kaputt', 'http://[kaputt'],
  ['//', ''],
])('reads %j as %j', (typed, address) => expect(normalizeOllamaUrl(typed)).toBe(address))

// `localhost.example` merely begins like the own machine, so it is blocked as any other host would
// be.
it.each([
  ['http://192.168.1.20:11434', 'https:', true],
  ['http://localhost.example', 'https:', true],
  ['http://localhost:11434', 'https:', false],
  ['https://ki.example', 'https:', false],
  ['http://192.168.1.20:11434', 'http:', false],
])('knows whether %s is blocked on a page with %s', (address, scheme, isBlocked) => {
  expect(blockedBySecurePage(address, scheme)).toBe(isBlocked)
})

// Entries without a usable name are dropped, so the second answer means connected but without a
// model. HTML fails to parse as JSON and reads as unreachable. The last case gets no answer, and
// 50 ms keep its wait short.
it.each<[Answer, boolean, RegExp, number?]>([
  [() => ({ models: [{ name: 'a' }, { name: 'b' }] }), true, /^Verbunden · 2 Modelle in \d+ ms\.$/],
  [() => ({ models: [{ name: '' }, null] }), true, /noch kein Modell/],
  [(_request, response) => refuse(response, 403), false, /Fehler 403/],
  [(_request, response) => void response.end('<html>'), false, /^Nicht erreichbar/],
  [() => undefined, false, /^Keine Antwort/, 50],
])('puts the outcome of a test into words (%#)', async (answer, ok, message, timeoutMs) => {
  const server = await startTestServer(answer)
  onTestFinished(async () => void (await server.close()))
  expect(await probeOllama(server.url, { timeoutMs })).toMatchObject({
    ok,
    message: expect.stringMatching(message),
  })
})
