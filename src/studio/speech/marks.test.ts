/*
 * Checks the marks in a script from both sides: plainText removes them for the service, while
 * findPolyphones and applyPolyphones read and write them. The tables run whole scripts through,
 * because positions found in a script are only valid for that same script.
 */
import { describe, expect, it } from 'vitest'
import { applyPolyphones, findPolyphones, plainText } from './marks'

describe('the service speaks', () => {
  // "[注]" has no colon, so it is no reading mark and stays in the text.
  it.each([
    { script: '你好(停顿)世界', spoken: '你好世界' },
    { script: '你好（ 停顿 ）世界[停顿]', spoken: '你好世界' },
    { script: '[PAUSE]早(Pause)安', spoken: '早安' },
    { script: '[长:zhang][大:da4]了[注]', spoken: '长大了[注]' },
    { script: '(停顿)[停顿]', spoken: '' },
  ])('$spoken for $script', ({ script, spoken }) => {
    expect(plainText(script)).toBe(spoken)
  })
})

describe('polyphones', () => {
  it.each([
    { script: '重重', found: '重:zhong' },
    { script: '还好', found: '还:hai 好:hao' },
    { script: '[长:zhang]大', found: '长:zhang 大:da' },
    { script: '天气晴', found: '' },
  ])('of $script are $found', ({ script, found }) => {
    const list = findPolyphones(script).map(({ char, chosen }) => `${char}:${chosen}`)
    expect(list.join(' ')).toBe(found)
  })

  // Only the first place of a character is marked, so the second "行" stays bare. Choosing "chang",
  // the usual reading of "长", takes its mark away.
  it.each([
    { script: '长大', choices: { 长: 'zhang' }, text: '[长:zhang]大' },
    { script: '长大', choices: { 长: 'zhang', 大: 'da4' }, text: '[长:zhang][大:da4]' },
    { script: '行行好', choices: { 行: 'hang' }, text: '[行:hang]行好' },
    { script: '我[长:zhang]大了', choices: { 长: 'zhang', 大: 'da4' }, text: '我[长:zhang][大:da4]了' },
    { script: '我[长:zhang]大了', choices: { 长: 'chang' }, text: '我长大了' },
    { script: '我[长:zhang]大了', choices: {}, text: '我[长:zhang]大了' },
  ])('$script becomes $text', ({ script, choices, text }) => {
    const list = findPolyphones(script)
    // A character without a choice keeps what was found, so a mark already in the script survives
    // an empty `choices`.
    for (const one of list) one.chosen = (choices as Record<string, string>)[one.char] ?? one.chosen
    expect(applyPolyphones(script, list)).toBe(text)
  })

  it('can have a pause before them', () => {
    // "大" keeps its usual reading and gets no mark of its own, yet its pause is written, between
    // the two characters.
    const [long, big] = findPolyphones('长大')
    expect(
      applyPolyphones('长大', [
        { ...long!, chosen: 'zhang' },
        { ...big!, hasPause: true },
      ]),
    ).toBe('[长:zhang](停顿)大')
  })
})
