/** The service worker leaves a share here and opens the capture screen. */
export const SHARE_CACHE = 'zandro-share-target'
