import type { Component } from 'vue'

// The places of two parts that are still being built. Whoever adds one imports it where these are used.
export const TeamComposer = null as Component | null
export const TeamVoicePlayer = null as Component | null
