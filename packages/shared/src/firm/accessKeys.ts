/** Begins every API key and access token, so that a leaked one is recognised. */
export const KEY_PREFIX = 'vandrel_'

/** How lists name a key whose secret nobody can read any more. */
export const visibleKey = ({ prefix }: { prefix: string }) => `${KEY_PREFIX}${prefix}…`
