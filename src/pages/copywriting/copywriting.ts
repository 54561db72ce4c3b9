/*
 * Defines how a text for a short video is ordered. An address or a given prompt fills the form,
 * and `job` turns the form into a price, checks and a request. The answer becomes either a message
 * that says why it failed, or the result page together with a `keep` that stores the text.
 */
import { cutText } from '@/pages/minitools/parts/handOver'
import { takeDraft } from '@/pages/minitools/texts/rewriteDraft'
import { hasPoints, passesModeration } from '@/studio/checks'
import { readCopy } from '@/studio/speech/polishScript'
import { defineStudio } from '@/studio/studio'
import { asNumber } from '@/utils/values'
import { buildPrompt, buildRewritePrompt } from './prompts'
import { takeWritten } from './written'

const method = 'Copywriting.Generate'
const failed = '生成失败，请重试'

/** Orders a text for a short video: from the form, and once more from the page that shows the last one. */
export const copywriting = defineStudio({
  form: {
    theme: '',
    style: '幽默',
    duration: '1分钟左右',
    /** What a check has found in the text that is to be rewritten. */
    bannedCount: 0,
    draftTruncated: false,
  },
  quote: () => ({ method: 'Copywriting.GetPointsCost', body: {}, isPublic: true }),
  takes: {
    // The theme from the category is set first, and a topic or draft overwrites it. A rewrite
    // prefers the topic in the address; only without one is the waiting draft taken. A plain topic
    // is cut to 200, but a text to rewrite stays whole, or the end of the manuscript would be
    // lost.
    query(form, { category = '', topic = '', mode, count }) {
      if (category.trim()) form.theme = `${category}主题的短视频文案`
      const given = topic.trim() && { text: topic, count: Math.trunc(asNumber(count)), truncated: false }
      const draft = mode === 'rewrite' && (given || takeDraft())
      if (draft) {
        form.theme = buildRewritePrompt(draft.text)
        Object.assign(form, { bannedCount: draft.count, draftTruncated: draft.truncated })
      } else if (given) form.theme = cutText(topic, 200)
    },
    given(form, { prompt }) {
      if (prompt) form.theme = prompt
    },
  },

  job({ theme, style, duration }, _prices, quote) {
    const order = { theme, style, duration }
    const prompt = buildPrompt(order)
    // The same prompt goes to moderation and into the request, so a change to one must reach the
    // other. The price stays undefined until the quote is there, and a negative cost counts as 0.
    return {
      price: quote && Math.max(0, asNumber(quote.points_cost)),
      checks: [!theme.trim() && '请输入主题', hasPoints, passesModeration({ prompt }, method)],
      request: { method, body: { prompt, stream: false } },
      loading: 'AI正在创作中...',
      failed,
      result(answer) {
        const { text, reason } = readCopy(answer)
        if (!text) return reason || failed
        return { route: '/pages/copywriting/result', keep: () => takeWritten({ order, text }) }
      },
    }
  },
})
