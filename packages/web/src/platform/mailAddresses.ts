/**
 * As mail programs copy an address: "Huber, Jörg <joerg@huber.example>". Only the address counts. A name holds no dot
 * within a word, so that a mistyped address before it isn't taken for a part of the name.
 */
const NAMED_ADDRESS = /(^|[;,])(?:"[^"]*"|[^";<‹@.]|\.(?!\S))*[<‹]\s*([^\s<>‹›]+@[^\s<>‹›]+)\s*[>›]/g

/** Also without the marks that nobody sees, which contacts put around what is copied from them. */
export const withoutNames = (addresses: string): string =>
  addresses
    .replace(/\p{Cf}/gu, '')
    .replace(NAMED_ADDRESS, (_all, separator, address) => (separator ? `${separator} ` : '') + address)
