/** How often an open editor tells the others that someone is writing in it. */
export const COLLAB_INTERVAL_MS = 15_000
