/** The user's switches for dictation on this device, set by the device profile and read by every transcription. */
export const transcribeOptions = {
  /** The server may use the firm's names and terms to understand better. */
  vocab: true,
}
