/* Turns sound into German text, away from the thread that draws. */

import { openRuntime } from './runtime'
import { speechRecognition } from './speechRecognition'

const handle = speechRecognition(openRuntime, (answer) => self.postMessage(answer))

self.onmessage = ({ data }) => void handle(data)
