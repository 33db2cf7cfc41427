/* Runs a small language model, away from the thread that draws. */

import { openRuntime } from './runtime'
import { textGeneration } from './textGeneration'

const handle = textGeneration(openRuntime, (answer) => self.postMessage(answer))

self.onmessage = ({ data }) => void handle(data)
