/** What `import.meta.glob` has found, by the bare file name: `../entry/LoginView.vue` is `LoginView`. */
export function byFileName<Loader>(found: Record<string, Loader>): Map<string, Loader> {
  return new Map(Object.entries(found).map(([path, load]) => [path.replace(/^.*\/|\.\w+$/g, ''), load]))
}
