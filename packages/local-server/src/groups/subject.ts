/*
 * Publishes the groups through the shared collection routes, with owners and admins as writers,
 * and fills two groups by role for the demo.
 */
import type { PeopleGroup } from '@vandrel/shared/wire/people'
import { collectionRoutes, newlyKept } from '../core/collection'
import type { Subject } from '../core/subject'
import { colleaguesOf } from '../people/colleagues'
import { groups } from './groups'

export default {
  routes(api) {
    collectionRoutes(api, '/groups', {
      table: groups,
      defaults: { name: '', userIds: [] },
      writers: ['owner', 'admin'],
      wrapped: true,
      // Members are looked up among the colleagues this session gets, so an id without a match is
      // left out and the order is that of the colleagues, not of userIds.
      describe: ({ id, name, userIds }, session): PeopleGroup => ({
        id,
        name,
        members: colleaguesOf(session)
          .filter(({ account }) => userIds.includes(account.id))
          .map(({ account }) => ({ userId: account.id, name: account.name })),
      }),
    })
  },

  addDemo({ owner }) {
    const add = (name: string, roles: string[]) => {
      const people = colleaguesOf(owner).filter(({ membership }) => roles.includes(membership.role))
      groups(owner).add({ ...newlyKept(), name, userIds: people.map(({ account }) => account.id) })
    }
    add('Büro', ['owner', 'admin'])
    add('Werkstatt', ['member'])
  },
} satisfies Subject
