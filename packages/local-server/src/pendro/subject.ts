/*
 * Serves the profiles over HTTP and puts together the start screen of the chat. Creating, changing
 * and deleting go through requireAdmin, and the first two read their input with readChanges.
 * Whatever profile a route returns has passed through describeProfile, which empties the
 * instructions for guests. A firm gets its default profile when it is set up, and the routes
 * refuse to switch off or delete that one, because answeringProfile falls back on it.
 */
import type { StartScreen } from '@vandrel/shared/wire/conversations'
import { cases } from '../cases/cases'
import type { Session } from '../core/session'
import { requireAdmin, type Subject } from '../core/subject'
import { deadlines, soonestFirst } from '../deadlines/deadlines'
import { readInput, type Input } from '../http/input'
import { invalid, notFound, Refusal } from '../http/refusal'
import { profileOf } from '../profile/profiles'
import { openWork } from '../tasks/dueTodos'
import { QUESTIONS } from './answer'
import { cardsForNewcomer } from './gettingToKnow'
import { addProfile, answeringProfile, describeProfile, pendros, TOOLS, type StoredProfile } from './profiles'
import { briefingCard, deadlinesCards, tasksCards } from './workRules'

const HELP = { name: 'Hilfe', greeting: 'Wobei kann ich helfen, {vorname}?' }
const NAME = { label: 'Der Name', max: 60 }

/**
 * Asking for help is a POST because it may create the profile, and guests may ask too.
 */
export default {
  guestsMayWrite: ['/pendros/help'],

  routes(api) {
    api.get('/chat/start', (c) => c.json(startScreen(c.var.session, c.req.query('pendroId'))))

    api.get('/pendros', (c) =>
      c.json(
        pendros(c.var.session)
          .list()
          .map((one) => describeProfile(c.var.session, one)),
      ),
    )
    api.get('/pendros/tools', (c) => c.json(TOOLS))
    api.get('/pendros/:id', (c) =>
      c.json(describeProfile(c.var.session, pendros(c.var.session).require(c.req.param('id')))),
    )

    api.post('/pendros/help', (c) => {
      // The profile is made on the first request and afterwards found by its name. Once it is
      // renamed, the next request makes a new one.
      const [known] = pendros(c.var.session).where('name', HELP.name)
      return c.json(describeProfile(c.var.session, known ?? addProfile(c.var.session, HELP)))
    })

    // Its help is the profile above; it has no pages to look up.
    api.get('/help', (c) => c.json([]))
    api.get('/help/:id', () => {
      throw notFound('Diese Hilfeseite gibt es nicht.')
    })

    api.post('/pendros', requireAdmin, async (c) => {
      const input = await readInput(c)
      // A change may leave the name out, so readChanges reads it only if it was sent. A new
      // profile needs one, so here it is read in any case.
      const details = { ...readChanges(input), name: input.text('name', NAME) }
      return c.json(describeProfile(c.var.session, addProfile(c.var.session, details)), 201)
    })

    api.patch('/pendros/:id', requireAdmin, async (c) => {
      const changes = readChanges(await readInput(c))
      const { id, isDefault } = pendros(c.var.session).require(c.req.param('id'))
      // Other changes to the default profile are allowed. A request that doesn't mention enabled
      // leaves it undefined here, which is not false and so passes.
      if (isDefault && changes.enabled === false) throw alwaysAnswers()
      return c.json(describeProfile(c.var.session, pendros(c.var.session).patch(id, changes)))
    })

    api.delete('/pendros/:id', requireAdmin, (c) => {
      const { id, isDefault } = pendros(c.var.session).require(c.req.param('id'))
      // Without the default profile, an unknown or missing id would leave answeringProfile with
      // nothing to return.
      if (isDefault) throw alwaysAnswers()
      pendros(c.var.session).remove(id)
      return c.body(null, 204)
    })
  },

  setUpFirm(firm) {
    // The mark is set here because readChanges takes no isDefault from a client.
    addProfile(firm, { name: 'Pendro', isDefault: true })
  },

  addDemo({ owner }) {
    addProfile(owner, {
      name: 'Rechnungsprüfung',
      instructions:
        'Du prüfst Eingangsrechnungen gegen Bestellung und Lieferschein. Auf Skonto weist Du rechtzeitig hin.',
      tools: ['search_documents', 'read_document', 'evaluate'],
    })
  },
} satisfies Subject

const alwaysAnswers = () =>
  new Refusal(409, 'default_profile', 'Das allgemeine Wissen antwortet immer und bleibt deshalb an.')

/** Which profile is the general one is not for the client to change. */
function readChanges(input: Input): Partial<StoredProfile> {
  // Only fields that were sent become keys. A patch thus leaves the others as they are, and a new
  // profile takes them from NEW_PENDRO.
  const changes: Partial<StoredProfile> = {}
  if (input.has('name')) changes.name = input.text('name', NAME)
  if (input.has('face')) changes.face = input.text('face', { max: 40 })
  if (input.has('color')) changes.color = input.text('color')
  // Exactly six hex digits after the sign, in either case: "#FFD23F" passes, "#FFF" and "FFD23F"
  // are refused.
  if (changes.color && !/^#[\da-f]{6}$/i.test(changes.color))
    throw invalid('color', 'Bitte gib die Farbe als #RRGGBB an.')
  if (input.has('greeting'))
    changes.greeting = input.optionalText('greeting', { label: 'Die Begrüßung', max: 300 }) ?? ''
  if (input.has('instructions'))
    changes.instructions = input.optionalText('instructions', { label: 'Die Anweisung', max: 4000 }) ?? ''
  if (input.has('tools')) changes.tools = input.texts('tools')
  if (input.has('enabled')) changes.enabled = input.flag('enabled')
  return changes
}

function startScreen(session: Session, pendroId: string | undefined): StartScreen {
  // Without a profile the screen still works: the briefing gets no greeting, and pendro is null.
  const profile = answeringProfile(session, pendroId)
  // Filtering keeps the order, so the open deadline that comes first in soonestFirst also leads
  // the cards.
  const deadlineIds = deadlines(session)
    .sorted(soonestFirst)
    .filter(({ status }) => status === 'open')
    .map(({ id }) => id)
  // One active case is enough to make the third suggestion a concrete one; without any, the
  // question about abilities fills the place.
  const project = cases(session).find(({ status }) => status === 'active')
  return {
    cards: [
      briefingCard(session, profile?.greeting),
      ...cardsForNewcomer(session),
      ...tasksCards(openWork(session), 'Braucht Dich'),
      ...deadlinesCards(deadlineIds),
    ],
    salutation: profileOf(session).salutation,
    layout: 'standard',
    // Three, so that the client adds none of its own, which need a language model.
    suggestions: [
      QUESTIONS.due,
      QUESTIONS.openInvoices,
      project ? `Finde alles zu ${project.name}` : QUESTIONS.abilities,
    ],
    pendro: profile ? describeProfile(session, profile) : null,
  }
}
