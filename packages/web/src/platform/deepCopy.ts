/** Through JSON: screens hand in reactive objects, which the platform can't copy and a database refuses to store. */
export const deepCopy = <T>(value: T): T => (value === undefined ? value : JSON.parse(JSON.stringify(value)))
