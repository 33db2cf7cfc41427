/** The colour words that records carry; the screens turn them into colours. */
export type Tone = 'yellow' | 'violet' | 'teal' | 'rose' | 'gray' | 'blue' | 'ink' | 'green'
