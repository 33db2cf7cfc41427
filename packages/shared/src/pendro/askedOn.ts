/** How a question ends that went out on a later day than it was asked: its "morgen" counts from that day. */
export const ASKED_ON = / \(gefragt am (\d{2}\.\d{2}\.\d{4})\)$/
