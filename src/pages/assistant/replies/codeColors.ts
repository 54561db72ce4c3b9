/**
 * Splits code into coloured and plain pieces by one pass of a single pattern, without knowing the
 * language: the keywords of several are mixed in one case-sensitive set. Joined again, the pieces
 * give exactly the code that went in.
 */
const keywords =
  'const let var function return if else for while do switch case break continue new class extends super this try catch finally throw typeof instanceof async await import export from default interface type enum implements public private protected static readonly as in of null undefined true false def lambda pass raise with yield global nonlocal assert del elif except None True False self void int float double bool boolean char string String struct package func defer range fn impl trait pub use mod match mut echo namespace require include'
const words = new Set(keywords.split(' '))

export interface CodePiece {
  text: string
  kind?: 'string' | 'comment' | 'keyword' | 'number'
}

const token =
  /("[^]*?"|'[^]*?'|`[^]*?`)|(\/\*[^]*?\*\/|^[ \t]*(?:\/\/|#).*)|(\b[A-Za-z_]\w*\b)|(\b\d+(?:\.\d+)?\b)/gm

/** Cuts code into the pieces that have a colour of their own. */
export function colorCode(code: string): CodePiece[] {
  const pieces: CodePiece[] = []
  let plain = ''
  let place = 0
  const flush = () => {
    if (plain) pieces.push({ text: plain })
    plain = ''
  }
  for (const match of code.matchAll(token)) {
    const [text, string, comment, word, number] = match
    plain += code.slice(place, match.index)
    place = match.index + text.length
    const kind = string
      ? 'string'
      : comment
        ? 'comment'
        : number
          ? 'number'
          : words.has(word!)
            ? 'keyword'
            : undefined
    // Ordinary words join the plain text around them, so `x = ` becomes one piece, not two.
    if (!kind) {
      plain += text
      continue
    }
    flush()
    pieces.push({ text, kind })
  }
  plain += code.slice(place)
  flush()
  return pieces
}
