/**
 * Finds what `import.meta.glob` has collected by its bare file name: `../entry/LoginView.vue` is `LoginView`. A name
 * without a file ends the start, and with it every test: nobody may find the gap on a screen.
 */
export function byFileName<Loader>(found: Record<string, Loader>): (name: string) => Loader {
  const files = new Map(
    Object.entries(found).map(([path, load]) => [path.replace(/^.*\/|\.\w+$/g, ''), load]),
  )
  return (name) => {
    const load = files.get(name)
    if (!load) throw new Error(`No file is named ${name}.`)
    return load
  }
}
