/*
 * Gets to know a new person through four questions, one card at a time, and keeps the answers in
 * the profile. cardsForNewcomer opens with the first gap in the profile; from there getToKnow goes
 * by the order of the list, saving an answer and handing out the following card.
 */
import { PROFILE_JOBS, PROFILE_ROLES, WORKPLACES } from '@vandrel/shared'
import type { ChoiceCardData } from '@vandrel/shared/wire/cards'
import type { Session } from '../core/session'
import { changeProfile, profileOf } from '../profile/profiles'
import { newCard, type Rule } from './answer'

/** In their order. An answer comes back as "profil:role=buero", one line for each choice. */
const QUESTIONS_ABOUT_YOU = [
  { key: 'role', question: 'Was ist Deine Rolle?', options: PROFILE_ROLES, multi: false },
  { key: 'jobs', question: 'Was erledigst Du meistens?', options: PROFILE_JOBS, multi: true },
  { key: 'workplaces', question: 'Wo arbeitest Du?', options: WORKPLACES, multi: true },
  {
    key: 'salutation',
    question: 'Wie soll ich Dich ansprechen?',
    options: [
      { value: 'du', label: 'Mit Du' },
      { value: 'sie', label: 'Mit Sie' },
    ],
    multi: false,
  },
] as const

type AboutYou = (typeof QUESTIONS_ABOUT_YOU)[number]

const cardFor = ({ key, question, options, multi }: AboutYou) =>
  newCard<ChoiceCardData>('choice', {
    question,
    multi,
    options: options.map((option) => ({ ...option, value: `profil:${key}=${option.value}` })),
  })

/** What Pendro still has to ask somebody new; none for a guest, and for whoever has told it all. */
export function cardsForNewcomer(session: Session) {
  const profile = profileOf(session)
  if (profile.onboardedAt || session.role === 'guest') return []
  // The salutation counts as open whatever the profile holds. Its answer is what sets onboardedAt,
  // so skipping it would leave the getting-to-know unfinished.
  const next = QUESTIONS_ABOUT_YOU.find(({ key }) => key === 'salutation' || !profile[key]?.length)
  return next ? [cardFor(next)] : []
}

/** Asks how a person works and keeps each answer; the last one ends the getting-to-know. */
export const getToKnow: Rule = ({ session, text }) => {
  if (/^stell dich neu auf mich ein/i.test(text))
    return {
      sources: [],
      text: 'Gern. Ein paar Fragen, dann richte ich mich danach.',
      cards: [cardFor(QUESTIONS_ABOUT_YOU[0])],
    }

  const answers = [...text.matchAll(/^profil:(\w+)=(\w+)$/gm)]
  // The first line decides which question is being answered. Text without such a line gives -1,
  // and so no question and null.
  const at = QUESTIONS_ABOUT_YOU.findIndex(({ key }) => key === answers[0]?.[1])
  const asked = QUESTIONS_ABOUT_YOU[at]
  if (!asked) return null
  // Going through the offered options drops values that were never offered, and stores several
  // choices in the order of the options.
  const values = asked.options
    .map(({ value }) => value as string)
    .filter((value) => answers.some(([, key, answer]) => key === asked.key && answer === value))
  if (values.length === 0) return null

  const next = QUESTIONS_ABOUT_YOU[at + 1]
  changeProfile(session, {
    [asked.key]: asked.multi ? values : values[0],
    ...(!next && { onboardedAt: new Date().toISOString() }),
  })
  return next
    ? { sources: [], text: 'Danke.', cards: [cardFor(next)] }
    : { sources: [], text: 'Danke, ich richte mich danach. Ändern kannst Du das in den Einstellungen.' }
}
