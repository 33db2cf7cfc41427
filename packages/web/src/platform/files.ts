/** What may be uploaded. */
export const UPLOAD_ACCEPT = 'image/*,application/pdf,.pdf,.xml,.txt,.eml,.msg,.heic,.docx,.xlsx,.zip'

export interface PickOptions {
  accept?: string
  multiple?: boolean
  /** Asks for the camera, for example "environment" for the one at the back. */
  capture?: string
}

/** Opens the file chooser of the device; an empty list when the user cancels. */
export function pickFiles({ accept = UPLOAD_ACCEPT, multiple = true, capture }: PickOptions = {}): Promise<
  File[]
> {
  return new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), {
      type: 'file',
      accept,
      multiple,
      hidden: true,
    })
    if (capture) input.setAttribute('capture', capture)

    const finish = () => {
      input.remove()
      resolve([...(input.files ?? [])])
    }
    input.addEventListener('change', finish)
    input.addEventListener('cancel', finish)

    document.body.append(input) // some browsers tell nothing to an input outside the page
    input.click()
  })
}
