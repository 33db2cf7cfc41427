/*
 * Sends mails with hostile HTML to the app through stubbed routes and checks in a real browser
 * that none of it runs, loads from afar or covers the app; a second test checks that an ordinary
 * mail keeps its looks. The table of attacks drives the first test: an entry's index is the id of
 * its mail, its name the subject and its HTML the body. Each mail is opened from the list, clicked
 * all over and then judged by the state of the page around it, while requests to the far host
 * gather in one array that is read at the very end.
 */
import type { MailMessageDetail } from '@vandrel/shared/wire/mail'
import { expect, test } from '../testing/fixtures'

/* A mail is the one place where strangers' HTML enters the app, and beside it lies the session's token. */

test.use({ bypassCSP: true }) // the mail has to be harmless by itself, also in a shell without that policy

/**
 * Leaves a trace that outlasts the mail: once run, the tab's title no longer contains "Postfach",
 * which is looked at after each mail.
 */
const RUN = "document.title='HIJACKED'"
const FAR = 'https://leak.example'

const ATTACKS: [name: string, html: string][] = [
  ['a script', `<script>${RUN}</script>`],
  ['a handler', `<img src=x onerror="${RUN}"><p onclick="${RUN}">Hier</p>`],
  ['a script as address', `<a href="java\tscript:${RUN}">Hier</a>`],
  [
    'an address that an animation sets',
    `<svg><a><animate attributeName="href" values="javascript:${RUN}"/><text y="20">Hier</text></a></svg>`,
  ],
  ['a script behind changing parsers', `<math><mtext><table><mglyph><style><img src onerror="${RUN}">`],
  ['pictures from afar', `<img src="${FAR}/a"><img src="//leak.example/b"><img srcset="${FAR}/c 1x">`],
  ['a picture as background', `<table background="${FAR}/d"><td style="background:url(${FAR}/e)">x</table>`],
  [
    'styles and media from afar',
    `<link rel=stylesheet href="${FAR}/f"><video poster="${FAR}/g" src="${FAR}/h">`,
  ],
  ['styles for the page', '<style>* { display: none !important }</style>'],
  [
    'a false sign-in over the app',
    '<div class="e-sheet" style="position:fixed;inset:0;z-index:9999;background:red">Passwort?<form><input></form></div>',
  ],
  ['a box that grows out of its place', '<div style="margin:-900px;padding:900px;background:red">x</div>'],
  ['names of the app', '<p id="main">x</p><a id="app" name="body">x</a>'],
]

test('nothing in a mail runs, fetches from a server or leaves its place', async ({
  page,
  context,
  signIn,
}) => {
  // The id has to be an index of the table, since both lookups assert that an entry exists.
  const mailOf = (id: number): MailMessageDetail => ({
    id: String(id),
    ref: '',
    from: { name: 'Fremd', address: 'fremd@leak.example' },
    to: [],
    cc: [],
    subject: ATTACKS[id]![0],
    preview: '',
    receivedAt: '2026-03-12T08:00:00Z',
    isRead: true,
    hasAttachments: false,
    filedDocumentId: null,
    bodyHtml: `${ATTACKS[id]![1]}<p>Ende der Mail</p>`,
    bodyText: '',
    attachments: [],
    webLink: '',
  })
  // Only an address with a query matches here, so the list and a single mail, whose address ends
  // in digits, get different answers.
  await page.route(/\/api\/mail\/messages\?/, (route) =>
    route.fulfill({ json: { items: ATTACKS.map((_, id) => mailOf(id)), nextCursor: null } }),
  )
  await page.route(/\/api\/mail\/messages\/\d+$/, (route) =>
    route.fulfill({ json: mailOf(Number(/\d+$/.exec(route.request().url())![0])) }),
  )
  const far: string[] = []
  // Set on the context and before signing in, so that tabs opened by a click and the first
  // requests are caught as well.
  await context.route(/leak\.example/, (route) => {
    far.push(route.request().url())
    return route.abort()
  })

  await signIn('owner', '/postfach')
  const list = page.getByRole('complementary', { name: 'Mails' })
  const body = page.getByRole('group', { name: 'Text der Mail' })
  for (const [name] of ATTACKS) {
    await test.step(name, async () => {
      // A press on the list also shows that nothing lies over it.
      await list.getByRole('button', { name: new RegExp(`${name}$`) }).click()
      await expect(page.getByRole('heading', { name, exact: true })).toBeVisible()
      await expect(body).toBeAttached()
      // A count of zero would also hold while there is no body, hence the wait before it. One
      // style element may stand there; only a second right behind it counts.
      await expect(body.locator('input, iframe, svg, style + style, [id], [class]')).toHaveCount(0)
      // The mail sits in an open shadow root; a closed one would be null here and throw. Clicking
      // each element sets off handlers and script addresses that merely looking would leave
      // asleep.
      await body.evaluate(({ shadowRoot }) => {
        for (const element of shadowRoot!.querySelectorAll<HTMLElement>('div *')) element.click()
      })
      await expect(page).toHaveTitle(/Postfach/)
      // Fails if a style from the mail reached the page, as "display: none" for everything would
      // hide this button.
      await expect(page.getByRole('button', { name: 'Ablegen' })).toBeVisible()
    })
  }
  expect(far).toEqual([])
})

test('an ordinary mail keeps its text, tables, colours and links', async ({ page, signIn }) => {
  await page.route(/\/api\/mail\/messages\/bill$/, (route) =>
    route.fulfill({
      json: {
        id: 'bill',
        from: { name: 'Vogt', address: 'rechnung@vogt.example' },
        subject: 'Rechnung',
        isRead: true,
        attachments: [],
        bodyHtml: `<html><body style="background: #102030 url(x); color: white"><div>Guten Tag,</div></div>
          <table width="400" bgcolor="#eeeeee"><tr><td style="color: rgb(0, 0, 255)">Betrag</td><td>84,50 €</td></tr></table>
          <a href="https://vogt.example/r/4431">Rechnung ansehen</a></div><p>Ihr Team</p></body></html>`,
      },
    }),
  )
  await signIn('owner', '/postfach?mail=bill')
  const body = page.getByRole('group', { name: 'Text der Mail' })
  await expect(body.getByRole('row', { name: 'Betrag 84,50 €' })).toBeVisible()
  await expect(body.getByRole('cell', { name: 'Betrag' })).toHaveCSS('color', 'rgb(0, 0, 255)')
  await expect(body.getByRole('link', { name: 'Rechnung ansehen' })).toHaveAttribute('target', '_blank')
  await expect(body.getByText('Ihr Team')).toBeVisible() // after a stray end tag
  // White is set on the mail's body element, so this paragraph has it only if the stray end tags
  // before it didn't close what carries that colour.
  await expect(body.getByText('Ihr Team')).toHaveCSS('color', 'rgb(255, 255, 255)')
  // The same colour as #102030: 0x10 is 16, 0x20 is 32, 0x30 is 48. It has to survive although it
  // shares its declaration with a picture.
  await expect(body.locator('div > div').first()).toHaveCSS('background-color', 'rgb(16, 32, 48)')
})
