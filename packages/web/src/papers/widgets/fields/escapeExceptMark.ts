/** Makes a search snippet safe to show as markup: it can then hold no tag but a bare `<mark>` and its end. */
export const escapeExceptMark = (snippet: string) => snippet.replace(/<(?!\/?mark>)/gi, '&lt;')
