/** The text of a table. Older German spreadsheets write each umlaut as one byte, which is no valid UTF-8. */
export async function readCsvText(file: Blob): Promise<string> {
  const bytes = await file.arrayBuffer()
  const text = new TextDecoder().decode(bytes)
  return text.includes('\uFFFD') ? new TextDecoder('windows-1252').decode(bytes) : text
}
