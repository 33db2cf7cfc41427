/** A proxy answers so when the server behind it doesn't, as during a restart. */
export const isProxyFailure = (status: number) => status >= 502 && status <= 504
