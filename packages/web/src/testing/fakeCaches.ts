/** Cache storage in memory, for tests; entries are found by their exact address. */
export function fakeCaches(): CacheStorage {
  const stores = new Map<string, Map<string, Response>>()
  const address = (key: RequestInfo | URL) =>
    new URL(key instanceof Request ? key.url : key, 'https://app.test').href

  // Opening registers the store at once, so `keys()` lists it even while it is empty. Opening a
  // name again gives a new object over the same entries.
  const open = async (name: string) => {
    const entries = stores.get(name) ?? new Map<string, Response>()
    stores.set(name, entries)
    return {
      // `ignoreSearch` shortens only the address that is looked for: `/a?v=2` finds an entry put
      // as `/a`, but not one put as `/a?v=1`. The clone keeps the stored body readable for the
      // next match.
      match: async (key: RequestInfo, { ignoreSearch = false } = {}) =>
        entries.get(ignoreSearch ? address(key).split('?')[0]! : address(key))?.clone(),
      put: async (key: RequestInfo, answer: Response) => void entries.set(address(key), answer),
      delete: async (key: RequestInfo) => entries.delete(address(key)),
      keys: async () => [...entries.keys()].map((url) => new Request(url)),
    }
  }
  return {
    open,
    keys: async () => [...stores.keys()],
    delete: async (name: string) => stores.delete(name),
  } as unknown as CacheStorage
}
