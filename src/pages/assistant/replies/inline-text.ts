/*
 * Draws the parts of a line as Vue nodes: plain text as bare strings, the other kinds as elements,
 * nested by recursion. Links open in a new tab without access to this page.
 */
import { type FunctionalComponent, h, type VNodeChild } from 'vue'
import type { Inline } from './inline'

const tags = { text: 'span', code: 'code', link: 'a', bold: 'b', italic: 'em', struck: 's' }

const draw = (parts: Inline[]): VNodeChild[] =>
  parts.map(({ kind, text, url, parts: inner }) => {
    if (kind === 'text') return text
    const link = url && { href: url, target: '_blank', rel: 'noopener noreferrer' }
    return h(tags[kind], link || null, inner ? draw(inner) : text)
  })

/** A line of a reply. */
const InlineText: FunctionalComponent<{ parts: Inline[] }> = ({ parts }) => draw(parts)
InlineText.props = ['parts']
export default InlineText
