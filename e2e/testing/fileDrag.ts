import type { Locator } from '@playwright/test'

/** Drags a text file in from the computer and holds it above the target. Gives the way to let go. */
export async function holdFileOver(target: Locator, fileName: string) {
  const dataTransfer = await target.page().evaluateHandle((name) => {
    const transfer = new DataTransfer()
    transfer.items.add(new File([`Inhalt von ${name}`], name, { type: 'text/plain' }))
    return transfer
  }, fileName)
  await target.dispatchEvent('dragenter', { dataTransfer })
  await target.dispatchEvent('dragover', { dataTransfer })
  return () => target.dispatchEvent('drop', { dataTransfer })
}
