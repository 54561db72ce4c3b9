/*
 * Checks which generator page a template leads to, and which of its fields decides.
 */
import { expect, it } from 'vitest'
import { templatePageFor } from './templatePages'

// The category for models beats any code, and an unknown code gives way to the next field. The
// title counts only without a category name, so the last but one falls back to grok.
it.each([
  { template: { category_name: 'AI模特', project_code: 'banana' }, page: '/pages/video/kelingMix' },
  { template: { project_code: 'unknown', model_code: 'Seedream-5.0-PRO' }, page: '/pages/image/seedream' },
  { template: { project: 'hailuo', model: 'veo' }, page: '/pages/video/hailuo' },
  { template: { project_code: null, project: 'veo' }, page: '/pages/video/veo' },
  { template: { category_name: 'GPT 海报' }, page: '/pages/image/gpt-image' },
  { template: { title: 'gpt 头像' }, page: '/pages/image/gpt-image' },
  { template: { category_name: '海报', title: 'gpt 头像' }, page: '/pages/video/grok' },
  { template: {}, page: '/pages/video/grok' },
])('$template is made on $page', ({ template, page }) => {
  expect(templatePageFor(template)).toBe(page)
})
