import { expect, it } from 'vitest'
import { pageFileName, SETTINGS_PAGE_LOADERS } from './pageLoaders'
import source from './pageLoaders.ts?raw'

// A page that the patterns miss ends the start; one that they still look for is gone from the registry.
it('looks for the file of every registered page', () => {
  const searched = [...source.matchAll(/\*\*\/(?:\{(.+)\})?(\w+)\.vue/g)].flatMap(([, names = '', ending]) =>
    names.split(',').map((name) => name + ending),
  )
  expect(searched.toSorted()).toEqual(Object.keys(SETTINGS_PAGE_LOADERS).map(pageFileName).toSorted())
})
