/*
 * Mounts the choice and request cards from shared samples and drives them as a user would, by
 * pressing labelled buttons, typing and picking files. The checks look at the actions the card
 * calls, the requests it sends and the text it then shows. The second argument of `mountCard`
 * replaces single actions, such as `answerChoice` or `sendFiles`, so a test can let the host
 * accept, refuse or offer more than by default.
 */
import { describe, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { mountCard } from '@/testing/mountCard'
import { SERVER_TROUBLE } from './sampleKit'
import { samples as choice } from './samples/choice'
import { invoices } from './samples/papers'
import { samples as request } from './samples/request'

describe('the choice card', () => {
  it('sends a single choice at the first press, and only once', async () => {
    // The second press goes to another option. Comparing the whole list of calls proves that it
    // sent nothing, which `toHaveBeenCalledWith` would not.
    const { actions, press, button, wrapper } = await mountCard(choice.single)
    await press('Lager')
    await press('Küche Hofer')
    expect(vi.mocked(actions.answerChoice).mock.calls).toEqual([[choice.single.card, ['lager'], undefined]])
    expect(button('Lager')?.attributes('aria-pressed')).toBe('true')
    // The same sample has a text input before it is answered, as the test with the typed answer
    // shows, so answering has closed that way too.
    expect(wrapper.find('input').exists()).toBe(false)
  })

  it('sends what is ticked, in the order of ticking', async () => {
    const { actions, press, button, text } = await mountCard(choice.multiple)
    // Two options are ticked from the start. Pressing both unticks them, so the count gives way to
    // the hint and an empty selection can't be sent.
    expect(text()).toContain('2 gewählt')
    await press('Eingangsrechnungen')
    await press('Ausgangsrechnungen')
    expect(text()).toContain('Wähl alles, was passt')
    expect(button('Weiter')?.element.disabled).toBe(true)

    await press('Kassenbelege')
    await press('Kontoauszüge')
    await press('Weiter')
    expect(vi.mocked(actions.answerChoice).mock.lastCall?.[1]).toEqual(['kassenbelege', 'kontoauszüge'])
  })

  it('sends no blanks, and gives a typed answer back when it was not taken', async () => {
    const answerChoice = vi.fn(() => Promise.reject(new ApiError(0, 'network', 'Keine Verbindung.')))
    const { wrapper, settle } = await mountCard(choice.single, { answerChoice })
    // The blank entry must leave no call behind. Only the second one arrives, with an empty list
    // of options and the typed text as third argument.
    for (const typed of ['  ', 'Treppe Aydin']) {
      await wrapper.get('input').setValue(typed)
      await wrapper.get('form').trigger('submit')
      await settle()
    }
    expect(answerChoice.mock.calls).toEqual([[choice.single.card, [], 'Treppe Aydin']])
    expect(wrapper.get('input').element.value).toBe('Treppe Aydin')
  })

  it('rests while the host is busy', async () => {
    const { wrapper } = await mountCard(choice.whileAnswering)
    expect(wrapper.findAll('button:not([disabled]), input:not([disabled])')).toEqual([])
  })
})

describe('the request card', () => {
  function chooseFiles(...names: string[]) {
    // A file input takes no plain array as its `files`, so the property is defined on the element
    // itself, and the event is sent by hand because that fires none. The property can't be
    // redefined, so a second call on the same element would throw.
    const chooser = document.querySelector<HTMLInputElement>('input[type=file]')!
    Object.defineProperty(chooser, 'files', { value: names.map((name) => new File([], name)) })
    chooser.dispatchEvent(new Event('change'))
  }

  // A source the card doesn't know is dropped: `pick` and `fax` leave only the archive. When
  // nothing known is left, as with `fax` alone, all three ways are offered.
  it.each([
    [['pick', 'fax'], ['Aus der Ablage']],
    [['fax'], ['Hochladen', 'Foto', 'Aus der Ablage']],
  ])('offers for %j the ways %j', async (sources, ways) => {
    const { wrapper } = await mountCard({ card: { ...request.document.card, sources } })
    expect(wrapper.findAll('button').map((way) => way.text())).toEqual(ways)
  })

  // A known type gives the sentence its noun and article, an unknown one becomes "Dokument". One
  // file is reported by its name, several by their count, so three files end as "3 Dateien"
  // whatever they are called.
  it.each([
    ['Foto', 'lieferschein', ['a.jpg'], 'Hier ist der Lieferschein.', 'camera', 'a.jpg'],
    ['Foto', 'rechnung', ['a.jpg'], 'Hier ist die Rechnung.', 'camera', 'a.jpg'],
    ['Hochladen', 'unknown', ['a.pdf'], 'Hier ist das Dokument.', 'upload', 'a.pdf'],
    ['Hochladen', undefined, ['a.pdf', 'b.pdf', 'c.pdf'], 'Hier sind 3 Dateien.', 'upload', '3 Dateien'],
  ])('hands over by %s for the type %s', async (way, docType, names, message, source, sent) => {
    const sendFiles = vi.fn(() => Promise.resolve())
    const { press, settle, text } = await mountCard(
      { card: { ...request.document.card, docType } },
      { sendFiles },
    )
    await press(way)
    chooseFiles(...names)
    await settle()
    expect(sendFiles).toHaveBeenCalledWith(
      names.map(() => expect.any(File)),
      message,
      { source },
    )
    expect(text()).toContain(`Geschickt: ${sent}`)
  })

  // No `sendFiles` is passed here, so the chosen file must not count as sent and the card stays
  // open for the archive.
  it('sends no files where the host takes none, and asks plainly for a filed document', async () => {
    const { press, settle, text, actions, requests } = await mountCard(request.document)
    await press('Hochladen')
    chooseFiles('a.pdf')
    await settle()
    expect(text()).not.toContain('Geschickt')

    await press('Aus der Ablage')
    expect(requests[0]?.call).toBe('GET /api/documents?type=lieferschein&limit=6')
    await press('Lackwerk Süd 77120')
    // Without `askAbout` the document is named in the text alone. The next test passes that action
    // and gets the id as well.
    expect(actions.ask).toHaveBeenCalledWith('Nimm „Lackwerk Süd 77120“.')
    expect(text()).toContain('Geschickt: Lackwerk Süd 77120')
  })

  it('shows only the latest search, and says when the archive is out of reach', async () => {
    const askAbout = vi.fn(() => Promise.resolve())
    const { wrapper, press, settle, text, fetch, server } = await mountCard(request.document, { askAbout })
    async function search(query: string) {
      await wrapper.get('input').setValue(query)
      await wrapper.get('input').trigger('keydown', { key: 'Enter' })
      await settle()
    }
    // The promise runs its callback at once, so `arrive` is set before the archive is opened. The
    // first request then hangs until the test answers it.
    let arrive!: (response: Response) => void
    fetch.mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)))
    await press('Aus der Ablage')

    server['GET /api/documents'] = SERVER_TROUBLE
    await search('Gla')
    expect(text()).toContain('Die Ablage ist gerade nicht erreichbar.')
    server['GET /api/documents'] = { items: [invoices[5]], total: 1 }
    await search('Glas')
    // The oldest request is answered last, with six invoices. If the card took it, six rows would
    // replace the one found for "Glas".
    arrive(Response.json({ items: invoices, total: 6 }))
    await settle()
    expect(wrapper.findAll('li')).toHaveLength(1)

    await press('Glas Mayr')
    expect(askAbout).toHaveBeenCalledWith('Nimm „Glas Mayr 26-077“.', ['invoice-6'])
  })

  it('is a choice card of the same id when it asks for a choice', async () => {
    const { press, actions } = await mountCard(request.choice)
    await press('Ja')
    // The request's own kind is exchanged for `choice` while the id stays, so the host gets an
    // answer in the form of any choice card.
    const { id, question, options } = request.choice.card
    expect(actions.answerChoice).toHaveBeenCalledWith(
      { id, kind: 'choice', question, options },
      ['ja'],
      undefined,
    )
  })
})
