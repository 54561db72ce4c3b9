/** Marks that a script holds for its speaker: "(停顿)" for a pause, "[重:chong]" for a reading. */
export const pauseMark = '(停顿)'

/** The marks as users write them, too. */
const pauses = [/[(（]\s*停顿\s*[)）]/g, /\[停顿\]/g, /\(pause\)/gi, /\[pause\]/gi]
const reading = /\[([^[\]:]+):([^[\]]+)\]/g

/** What is left to speak without the marks. */
export const plainText = (script: string) =>
  pauses.reduce((text, pause) => text.replace(pause, ''), script).replace(reading, '$1')

/** The usual reading of each comes first. */
const readingsOf: Record<string, string> = {
  重: 'zhong chong',
  长: 'chang zhang',
  乐: 'le yue',
  还: 'hai huan',
  好: 'hao hao4',
  着: 'zhe zhao zhuo',
  的: 'de di di4',
  和: 'he huo hu huan',
  为: 'wei wei4',
  行: 'xing hang',
  差: 'cha chai ci ci1',
  给: 'gei ji',
  看: 'kan kan4',
  见: 'jian xian',
  发: 'fa fa4',
  得: 'de dei de3',
  了: 'le liao',
  只: 'zhi zhi3',
  都: 'dou du',
  要: 'yao yao4',
  大: 'da da4',
  小: 'xiao xiao3',
  多: 'duo duo1',
  少: 'shao shao4',
}

/** A character with several readings, where it first stands in the script. */
export interface Polyphone {
  char: string
  readings: string[]
  chosen: string
  /** A pause mark is to come before it. */
  hasPause: boolean
  /** The character or, with its mark, all of that. */
  start: number
  end: number
}

/** Finds each character once. One that is marked already tells its reading. */
export function findPolyphones(script: string): Polyphone[] {
  const found: Polyphone[] = []
  const parts = new RegExp(`${reading.source}|[^]`, 'g')
  for (const { 0: part, 1: marked, 2: chosen, index: start } of script.matchAll(parts)) {
    const char = marked ?? part
    if (!Object.hasOwn(readingsOf, char) || found.some((one) => one.char === char)) continue
    const readings = readingsOf[char]!.split(' ')
    const end = start + part.length
    found.push({ char, readings, chosen: chosen ?? readings[0]!, hasPause: false, start, end })
  }
  return found
}

/** Writes the choices into the script that they were found in. The usual reading needs no mark. */
export function applyPolyphones(script: string, polyphones: readonly Polyphone[]): string {
  let text = ''
  let written = 0
  for (const { char, readings, chosen, hasPause, start, end } of polyphones) {
    const marked = chosen === readings[0] ? char : `[${char}:${chosen}]`
    text += script.slice(written, start) + (hasPause ? pauseMark : '') + marked
    written = end
  }
  return text + script.slice(written)
}
