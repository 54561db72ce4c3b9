/*
 * Feeds pieces of marked-up text through readBlocks and textOf and compares the plain text that
 * comes out. Each row stands for one kind of input, so a failing row points at one rule of the
 * reader: loose text, nested markup, entities, line breaks, Markdown marks or emptiness.
 */
import { expect, it, vi } from 'vitest'
import { readBlocks, textOf } from './blocks'

// The cleaning needs a real browser, as the tests there have it. Here it loses text.
vi.mock('@/ui/cleanHtml', () => ({
  // The browser's own parser builds a real fragment, so readBlocks still has child nodes to walk.
  cleanHtml: async (html: string) => document.createRange().createContextualFragment(html),
}))

// Blocks are parted by a blank line, items and `<br>` by one line break.
it.each([
  {
    what: 'text before the first tag, behind a title and behind a list',
    html: '以下是诊断。<h2>可见度</h2>很低<ul><li>豆包</li><li>Kimi</li></ul>共 3 次提问<p>完</p>',
    text: '以下是诊断。\n\n可见度\n\n很低\n\n· 豆包\n· Kimi\n\n共 3 次提问\n\n完',
  },
  {
    what: 'markup with attributes, inside of other markup',
    html: '<div><h3 class="a">怎么选</h3><ol start="1"><li style="x"><b>先</b>看</li>\n<li>再买</li></ol></div>',
    text: '怎么选\n\n1. 先看\n2. 再买',
  },
  {
    what: 'codes, as the signs that they stand for',
    html: '<p>问答 &amp; 测评&nbsp;&lt;300字&gt; &quot;好&quot; &amp;lt;</p>',
    text: '问答 & 测评\u00a0<300字> "好" &lt;',
  },
  {
    what: 'each line on its own',
    html: '<p>一<br>二</p><p><strong>三<br/>四</strong></p><ul><li>五<ul><li>六</li><li>七</li></ul></li><li><p>八</p><p>九</p></li></ul>',
    text: '一\n二\n\n三\n四\n\n· 五\n六\n七\n· 八\n九',
  },
  {
    what: 'marks of another language',
    html: '\r\n- **先补问答**：十个\r\n - 再做**对比**\r\n<p>2 - 1，138****1234，张**，**周五前**</p>',
    text: '先补问答：十个\n再做对比\n\n2 - 1，138****1234，张**，周五前',
  },
  { what: 'a text without markup', html: '只有一句话', text: '只有一句话' },
  { what: 'nothing', html: '<p> </p><ul></ul>', text: '' },
])('reads $what', async ({ html, text }) => {
  expect(textOf(await readBlocks(html))).toBe(text)
})
