/*
 * Checks that only real differences between the saved profile and the draft are sent.
 */
import { expect, it } from 'vitest'
import { profileChanges, type ProfileDraft } from './profileDraft'

const SAVED: ProfileDraft = {
  role: 'buero',
  jobs: ['mails', 'steuer'],
  workplaces: [],
  salutation: 'du',
  inputPreference: 'tippen',
  startView: null,
}

// Each case lays its edits over the saved profile. Jobs compare as a set but are sent as the whole
// list, and an empty start view becomes null first, which equals the saved one.
it.each<[string, Partial<ProfileDraft>, object]>([
  ['nothing for another order of the jobs', { jobs: ['steuer', 'mails'] }, {}],
  ['a job more', { jobs: ['mails', 'steuer', 'ablage'] }, { jobs: ['mails', 'steuer', 'ablage'] }],
  ['another job in the place of one', { jobs: ['mails', 'ablage'] }, { jobs: ['mails', 'ablage'] }],
  ['a cleared role', { role: null }, { role: null }],
  ['nothing for an empty start view', { startView: '' }, {}],
  ['several fields', { salutation: 'sie', startView: 'heute' }, { salutation: 'sie', startView: 'heute' }],
])('sends %s', (_case, edits, expected) => {
  expect(profileChanges(SAVED, { ...SAVED, ...edits })).toEqual(expected)
})
