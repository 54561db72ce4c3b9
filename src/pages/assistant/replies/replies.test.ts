/*
 * Checks how replies are shown, coloured, read aloud and copied, mostly as tables of input and
 * expected output. For the display tests, `looks` runs `readBlocks` and turns each block into a
 * short string through `look` and `line`, so a row can state structure and nesting without
 * spelling out objects. No test draws a component.
 */
import { describe, expect, it } from 'vitest'
import { type Block, keepSame, readBlocks } from './blocks'
import { colorCode } from './codeColors'
import type { Inline } from './inline'
import { extractCodeBlocks, markdownToPlainText } from './plainText'
import { markdownToSpeechText } from './speechText'

/** What a reader would see, with signs for its form. */
const signs = { text: '', code: '`', link: '@', bold: 'B', italic: 'I', struck: 'S' }
/**
 * Nested markup nests in the result: `***粗斜***` gives `I(B(粗斜))`. Code has no parts, so its text
 * is taken as it is.
 */
const line = (parts: Inline[]): string =>
  parts
    .map(({ kind, text, parts: inner }) =>
      kind === 'text' ? text : `${signs[kind]}(${inner ? line(inner) : text})`,
    )
    .join('')
/**
 * An ordered list begins with its start number, any other with `-`. Cells are joined by commas and
 * rows by slashes, the head first, so an empty last cell shows as a trailing comma.
 */
function look(block: Block): string {
  switch (block.kind) {
    case 'text':
      return line(block.parts)
    case 'heading':
      return `h${block.level} ${line(block.parts)}`
    case 'quote':
      return `> ${block.lines.map(line).join(' / ')}`
    case 'list':
      return `${block.isOrdered ? block.start : '-'} ${block.items.map(line).join(' / ')}`
    case 'code':
      return `code ${block.language} ${block.code}`
    case 'table':
      return `table ${[block.head, ...block.rows].map((row) => row.map(line).join(',')).join(' / ')}`
    case 'rule':
      return '---'
  }
}
const looks = (markdown: string, isArriving = false) => readBlocks(markdown, isArriving).map(look)

// Whole replies. A blank line or a change between numbers and dashes ends a list, and the next one
// starts from its own number. Table rows are fitted to the head: `| 1 |` under two titles gives
// `1,`, and a third cell is dropped. Stars in sums and masked phone numbers must survive as text.
describe('a reply', () => {
  it.each([
    ['1. a\n2. b', ['1 a / b']],
    ['1. a\n\n2. b\n   - c\n3. d', ['1 a', '2 b', '- c', '3 d']],
    ['正文\n---\n#标题\n## 标题 ##', ['正文', '---', 'h1 标题', 'h2 标题']],
    ['> 一\n> 二\n三', ['> 一 / 二', '三']],
    ['a | b\n--|--', ['a | b', '--|--']],
    ['| a | b |\n|---|:-:|\n| 1 |\n| 1 | 2 | 3 |', ['table a,b / 1, / 1,2']],
    ['```JS\nlet a\n\n# b', ['code js let a\n\n# b']],
    ['```\n- a\n```\n- b', ['code  - a', '- b']],
    ['**粗 `a*b*` [海_边_](https://a.b/c__d__*e*)**', ['B(粗 `(a*b*) @(海_边_))']],
    ['*斜* ~~删~~ __粗__ _平_ ![图](https://a.b/c.png)', ['I(斜) S(删) B(粗) _平_ !@(图)']],
    ['a &lt;b&gt; &amp; <b>c</b><br/>d', ['a <b> & <b>c</b>', 'd']],
    ['5 * 3 = 15，2 * 4 = 8，*斜*', ['5 * 3 = 15，2 * 4 = 8，I(斜)']],
    ['5*3=15，2*4=8，**2 * 3**，2 ** 3 ** 4', ['5*3=15，2*4=8，B(2 * 3)，2 ** 3 ** 4']],
    ['2**3 = 8，2**4 = 16，满5**3**件', ['2**3 = 8，2**4 = 16，满5B(3)件']],
    ['138****1234，**周五前**，**请拨 138****1234**', ['138****1234，B(周五前)，B(请拨 138****1234)']],
    ['收件人张**，李**、王*）**周五前**发货', ['收件人张**，李**、王*）B(周五前)发货']],
    ['张*、李*：**“重点”**的**《海》**', ['张*、李*：B(“重点”)的B(《海》)']],
    ['** 一 ** 二**三 **四**', ['** 一 ** 二**三 B(四)']],
    ['***粗斜*** **粗 *斜* **', ['I(B(粗斜)) **粗 I(斜) **']],
    ['`<br>`\n```c++ 例\na<br>\n```', ['`(<br>)', 'code c++ a<br>']],
    ['[x](javascript:alert(1))', ['[x](javascript:alert(1))']],
    ['', []],
  ])('%j shows %j', (markdown, shown) => expect(looks(markdown)).toEqual(shown))

  // The same reader with `isArriving` set. Unclosed markup shows its words without the signs, but
  // only in the last line: `**没有关上` keeps its stars once another line follows. A head row alone is
  // already a table, until the line below proves to be something else, such as `海边`.
  it.each([
    ['价格 **粗', ['价格 粗']],
    ['价格 **粗**', ['价格 B(粗)']],
    ['***粗斜', ['粗斜']],
    ['**粗** 和 *', ['B(粗) 和 ']],
    ['用 `npm', ['用 `(npm)']],
    ['用 `', ['用 ']],
    ['| a | b |', ['table a,b']],
    ['| a | b |\n', ['table a,b']],
    ['| a | b |\n|--', ['table a,b']],
    ['| a | b |\n|---|---|\n| **粗', ['table a,b / 粗,']],
    ['| a | b |\n海边', ['| a | b |', '海边']],
    ['见 [文', ['见 文']],
    ['见 [文字](https://a.b/c_', ['见 文字']],
    ['见 [文字](https://a.b/c) 和 a[0', ['见 @(文字) 和 a[0']],
    ['5*3=15', ['5*3=15']],
    ['2**3 = 8', ['2**3 = 8']],
    ['**没有关上\n下一行 **开', ['**没有关上', '下一行 开']],
    ['2 * 3 = 6', ['2 * 3 = 6']],
    ['拨 138****', ['拨 138****']],
    ['拨 138****12，**周', ['拨 138****12，周']],
    ['收件人张**，电话', ['收件人张**，电话']],
    ['收件人张*，电话', ['收件人张*，电话']],
    ['一\n2.', ['一']],
    ['1. 一\n   -', ['1 一']],
  ])('that is still arriving, %j, shows %j', (markdown, shown) =>
    expect(looks(markdown, true)).toEqual(shown),
  )

  // Compares by identity, since the kept objects are what spares a redraw. The last of the earlier
  // blocks is never reused, even with the same source, as it may have been read as cut off.
  it('keeps the blocks that are finished, so that only the last one is drawn again', () => {
    const before = readBlocks('一\n\n- 二\n\n三', true)
    const now = keepSame(readBlocks('一\n\n- 二\n\n三四', true), before)
    expect(now.map((block, index) => block === before[index])).toEqual([true, true, false])
  })
})

// `returned` stays plain although it begins with a keyword, because words are matched whole. A
// comment behind code on the same line stays plain too.
it.each([
  ["x = 'a' // c", [['x = '], ["'a'", 'string'], [' // c']]],
  ['# note\nreturn 1.5', [['# note', 'comment'], ['\n'], ['return', 'keyword'], [' '], ['1.5', 'number']]],
  ['returned /* if\n2 */', [['returned '], ['/* if\n2 */', 'comment']]],
])('the colours of %j', (code, pieces) =>
  expect(colorCode(code).map(({ text, kind }) => (kind ? [text, kind] : [text]))).toEqual(pieces),
)

// Short code is expected to be spoken, while longer code or code with signs becomes `代码`, also
// when its fence never closes. Ordinals are expected in words at 20 and in digits at 21.
it.each([
  ['3. 价格 ¥12.5，涨幅 8%', '第三、价格 12.5元，涨幅 百分之8'],
  ['2024-06-07', '2024年6月7日'],
  ['20. x\n21. y', '第二十、x\n第21、y'],
  ['`abc` `a=1` `abcdefghijklm`', 'abc 代码 代码'],
  ['看 [这里](https://a.b) 或 https://c.d/e，3-5 天', '看 这里 或 链接，3到5 天'],
  ['| 名 | 价 |\n|---|---|\n| 海 | |', '名，价\n海'],
  ['先写：\n```js\nlet a\n```\n**好**！！！', '先写：\n代码 \n好！'],
  ['没写完\n```js\nlet a', '没写完\n代码'],
  ['5 * 3 = 15，2 * 4 = 8', '5 * 3 = 15，2 * 4 = 8'],
  ['', ''],
])('%j is read aloud as %j', (markdown, spoken) => expect(markdownToSpeechText(markdown)).toBe(spoken))

// `1.5 倍` keeps its number, as a list sign needs a blank behind the dot. `a<b 且 c>d` stays because
// a tag with more than a name must hold a `=`.
it.each([
  ['**粗** 和 [链接](x)', '粗 和 链接'],
  ['## 标题\n\n\n\n1. 一\n- 二\n> 三', '标题\n\n一\n二\n三'],
  ['| a | b |\n|---|---|\n| 1 | 2 |', 'a | b\n1 | 2'],
  ['```js\nlet a\n```', 'let a'],
  [
    '先写：\n```py\n  if r:\n    return 3.14 * r * r  # <br>\n```\n用 `a * b  * c`',
    '先写：\n  if r:\n    return 3.14 * r * r  # <br>\n用 a * b  * c',
  ],
  ['1.5 倍\n2. 二', '1.5 倍\n二'],
  ['拨 138****1234，**周五前**', '拨 138****1234，周五前'],
  ['5 * 3 = 15，2 * 4 = 8，2**3 = 8，2**4 = 16', '5 * 3 = 15，2 * 4 = 8，2**3 = 8，2**4 = 16'],
  ['若 a<b 且 c>d，<font color="red">停</font>', '若 a<b 且 c>d，停'],
])('%j is copied as %j', (markdown, copied) => expect(markdownToPlainText(markdown)).toBe(copied))

// The tilde block stands first in the source and still comes out last. The blank line before `b`
// goes but its indentation stays, and the empty block is left out.
it('copies the code between fences, backticks first', () => {
  expect(extractCodeBlocks('~~~\na\n~~~\n```js\n\n  b\nc\n```\n```\n\n```')).toEqual(['  b\nc', 'a'])
})
