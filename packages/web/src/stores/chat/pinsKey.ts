/** Pinned answers lie on the device alone, and go with whoever signs out of it. */
export const PINS_KEY = 'zandro.pins'
