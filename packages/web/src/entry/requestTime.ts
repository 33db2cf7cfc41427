/**
 * Words a timestamp's age in rounded minutes with its clock time; 29 seconds still give "gerade
 * eben".
 */
const timeOfDay = new Intl.DateTimeFormat('de-DE', { hour: '2-digit', minute: '2-digit' })

/** "vor 3 Min. (14:05)". */
export function requestTime(at: string, now = Date.now()): string {
  const minutes = Math.round((now - Date.parse(at)) / 60_000)
  return minutes < 1 ? 'gerade eben' : `vor ${minutes} Min. (${timeOfDay.format(new Date(at))})`
}
