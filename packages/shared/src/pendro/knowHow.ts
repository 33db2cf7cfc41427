/** The subject of a know-how profile without the words around it: "Vermieter-Pendro" is "Vermieter". */
export function knowHowShortName(name: string): string {
  const subject = name
    .replace(/[-\s]*pendro$/i, '')
    .replace(/^fachwissen\s*/i, '')
    .trim()
  return subject || name.trim()
}
