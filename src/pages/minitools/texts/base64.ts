export function encodeBase64(text: string): string {
  let bytes = ''
  for (const byte of new TextEncoder().encode(text)) bytes += String.fromCharCode(byte)
  return btoa(bytes)
}

/** The text, or what is wrong with the code. Each padded group stands for itself, so joined codes can be read, too. */
export function decodeBase64(code: string): { text: string } | { fault: string } {
  const letters = code.replace(/[^A-Za-z0-9+/=]/g, '')
  if (!letters) return { fault: '没有可解码的内容' }
  if (letters.length % 4) return { fault: 'Base64 长度不对，请检查是否复制完整' }
  const groups = letters.match(/.{4}/g)!.map((group) => group.split('=', 1)[0]!)
  if (groups.some((group) => group.length < 2)) return { fault: '含非法字符，不是有效的 Base64' }
  return { text: readUtf8(groups.map((group) => atob(group.padEnd(4, '='))).join('')) }
}

/** Reads on whatever it meets: what is no character shows as "�". */
function readUtf8(bytes: string): string {
  const characters: string[] = []
  for (let place = 0; place < bytes.length;) {
    const first = bytes.charCodeAt(place++)
    const following = first < 0x80 ? 0 : first < 0xe0 ? 1 : first < 0xf0 ? 2 : 3
    let point = first & [0x7f, 0x1f, 0x0f, 0x07][following]!
    for (let part = 0; part < following; part++)
      point = (point << 6) | ((bytes.charCodeAt(place++) || 0) & 0x3f)
    const isSurrogate = point >= 0xd800 && point <= 0xdfff
    const isCharacter = !isSurrogate && point <= 0x10ffff && (following < 3 || point >= 0x10000)
    characters.push(isCharacter ? String.fromCodePoint(point) : '�')
  }
  return characters.join('')
}
