/** A secret as people type it off: "JBSW Y3DP EHPK". */
export const inGroupsOfFour = (secret: string) => secret.match(/.{1,4}/g)?.join(' ') ?? ''

/** The link that opens an authenticator app; null for any other, which would run in our page or lead elsewhere. */
export const authenticatorHref = (link: string): string | null => (/^otpauth:\/\//i.test(link) ? link : null)

export const withoutSpaces = (text: string) => text.replace(/\s/g, '')
