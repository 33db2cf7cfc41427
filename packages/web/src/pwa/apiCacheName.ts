/** The lists that the service worker keeps; pages may look at their size and delete them. */
export const API_CACHE = 'zandro-api-v1'
