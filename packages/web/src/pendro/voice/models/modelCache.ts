/** Where the runtime keeps the files it has downloaded. */
export const MODEL_CACHE = 'zandro-models'

async function cachedFilesOf(modelId: string) {
  const cache = await caches.open(MODEL_CACHE)
  return { cache, files: (await cache.keys()).filter(({ url }) => url.includes(`/${modelId}/`)) }
}

/** False, too, where the cache storage is missing or blocked. */
export const isModelCached = (modelId: string): Promise<boolean> =>
  cachedFilesOf(modelId).then(
    ({ files }) => files.some(({ url }) => url.includes('.onnx')),
    () => false,
  )

export const removeCachedModel = (modelId: string): Promise<unknown> =>
  cachedFilesOf(modelId)
    .then(({ cache, files }) => Promise.all(files.map((file) => cache.delete(file))))
    .catch(() => {}) // a storage that is out of reach holds nothing of ours
