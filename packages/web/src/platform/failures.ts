/*
 * A `catch` takes the failures it expects and passes the rest on, so that a bug of ours never looks like a bad line:
 *
 *   catch (error) { rethrowUnless(error, isApiError) }
 *   void load().catch(ignoring(isApiError))
 */

type FailureTest = (error: unknown) => boolean

let handleFault: (error: unknown) => void = (error) => console.error(error)

/** Registers the app's one error handler. */
export function setFaultHandler(handler: (error: unknown) => void) {
  handleFault = handler
}

/** Hands an error that nobody expected to the app's error handler. */
export const reportFault = (error: unknown) => handleFault(error)

export function rethrowUnless(error: unknown, ...expected: FailureTest[]): void {
  if (!expected.some((test) => test(error))) throw error
}

/** Like `rethrowUnless`, for work that has to go on whatever happened. */
export function reportUnless(error: unknown, ...expected: FailureTest[]): void {
  if (!expected.some((test) => test(error))) reportFault(error)
}

/** For a promise's `catch`: the expected failures give `undefined`. */
export const ignoring =
  (...expected: FailureTest[]) =>
  (error: unknown): undefined =>
    void rethrowUnless(error, ...expected)

const OUR_STORAGE_MISTAKES = ['DataCloneError', 'DataError', 'ReadOnlyError']

/** The device's storage is full, blocked or out of reach. A value that can't be stored at all is our own mistake. */
export const isStorageFailure = (error: unknown) =>
  error instanceof DOMException && !OUR_STORAGE_MISTAKES.includes(error.name)

/** How browsers and the build tool's own loader report code or styles that can't be fetched. */
const LOAD_FAILURE_WORDS =
  /dynamically imported module|importing a module script failed|loading chunk|unable to preload css/i

/** A lazily imported part of the app could not be fetched. */
export const isLoadFailure = (error: unknown) => LOAD_FAILURE_WORDS.test(String(error))
