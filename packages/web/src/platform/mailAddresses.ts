/**
 * As mail programs copy an address: "Huber, Jörg <joerg@huber.example>". Only the address counts. A name holds no dot
 * within a word, so that a mistyped address before it isn't taken for a part of the name.
 */
const NAMED_ADDRESS = /(^|[;,])(?:"[^"]*"|[^";<‹@.]|\.(?!\S))*[<‹]\s*([^\s<>‹›]+@[^\s<>‹›]+)\s*[>›]/g

export const withoutNames = (addresses: string): string =>
  addresses.replace(NAMED_ADDRESS, (_all, separator, address) => (separator ? `${separator} ` : '') + address)
