/** The packs whose firms keep records of patients, clients or children. */
export const recordPacks: readonly string[] = ['praxis', 'pflege', 'schule']
