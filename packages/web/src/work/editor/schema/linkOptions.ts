import type { StarterKitOptions } from '@tiptap/starter-kit'
import { safeLinkHref } from '../model/safeValues'

/** "example.org/preise", as it is typed: the framework asks before it puts a scheme in front. */
const BARE_ADDRESS = /^[\p{L}\d][^:/]*(\/|$)/u

/** "fertig.Es" lacks only a blank, unlike "www.Tischlerei-Kessler.de", and "10.20.30.40" is a number. */
const NO_ADDRESS = /^[^.:@]+\.\p{Lu}\p{Ll}*$|^[\d.]+(\/|$)/u

/** How links behave in every rich text of ours. */
export const LINK_OPTIONS = {
  openOnClick: false,
  autolink: true,
  shouldAutoLink: (typed) => !NO_ADDRESS.test(typed),
  defaultProtocol: 'https',
  isAllowedUri: (address) => safeLinkHref(address) !== null || BARE_ADDRESS.test(address ?? ''),
  HTMLAttributes: { rel: 'noopener noreferrer nofollow', target: '_blank' },
} satisfies StarterKitOptions['link']
