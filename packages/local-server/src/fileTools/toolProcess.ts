// The process of `runFileTool`. The server takes only types from here, and so never loads the large libraries.
import { serveWithinLimits } from '../core/serveWithinLimits.mjs'
import { Refusal } from '../http/refusal'
import { previewOf } from '../office/preview'
import { fillTemplate, placeholdersIn } from '../office/template'
import { fillForm, readForm } from '../pdf/formFields'
import { burnStamps, signPdf, watermarkPdf } from '../pdf/marks'
import { editPages, splitPages, surveyPages } from '../pdf/pages'
import { writeLetters, writeLetterWith } from '../pdf/writeLetters'

const TOOLS = {
  burnStamps,
  editPages,
  fillForm,
  fillTemplate,
  placeholdersIn,
  previewOf,
  readForm,
  signPdf,
  splitPages,
  surveyPages,
  watermarkPdf,
  writeLetters,
  writeLetterWith,
}

export type FileTools = typeof TOOLS

export interface ToolCall {
  tool: keyof FileTools
  args: unknown[]
}

/** An error loses its class and its own fields on the way between processes. */
export type ToolAnswer =
  | { result: unknown }
  | { refusal: Pick<Refusal, 'status' | 'code' | 'message' | 'details'> }
  | { bug: unknown }

serveWithinLimits(async ({ tool, args }: ToolCall): Promise<ToolAnswer> => {
  try {
    return { result: await Reflect.apply(TOOLS[tool], undefined, args) }
  } catch (error) {
    if (!(error instanceof Refusal)) return { bug: error }
    const { status, code, message, details } = error
    return { refusal: { status, code, message, details } }
  }
})
