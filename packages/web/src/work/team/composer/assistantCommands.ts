/** Offered behind "@vandrel". */
export const ASSISTANT_COMMANDS = [
  'mach daraus eine Aufgabe',
  'leg das in die Ablage',
  'Frist bis Freitag',
  'fass zusammen',
  'was ist diese Woche fällig?',
] as const
