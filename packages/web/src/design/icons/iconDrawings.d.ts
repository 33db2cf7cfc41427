/**
 * Gives every virtual drawings import one type, keyed by style, then name.
 */
declare module 'virtual:icon-drawings/*' {
  const drawings: import('./iconTable').IconDrawings
  export default drawings
}
