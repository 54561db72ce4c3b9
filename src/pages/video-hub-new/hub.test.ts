/*
 * Checks which sections a link's query picks from three, whose ids differ from their places so
 * that the two cannot be confused.
 */
import { expect, it } from 'vitest'
import type { ToolSection } from '@/pages/toolbox/useToolConfig'
import { chosenSections } from './hub'

const sections: ToolSection[] = ['12', '7', '3'].map((id) => ({ id, name: id, icon: '', items: [] }))

// An unknown id shows nothing, while a place outside the list falls back to all sections.
it.each([
  { query: {}, shown: ['12', '7', '3'] },
  { query: { sectionId: '12', sectionIndex: '1' }, shown: ['12'] },
  { query: { sectionId: '99' }, shown: [] },
  { query: { sectionId: '', sectionIndex: '0' }, shown: ['12'] },
  { query: { sectionIndex: '1px' }, shown: ['7'] },
  { query: { sectionIndex: '5' }, shown: ['12', '7', '3'] },
  { query: { sectionIndex: '-1' }, shown: ['12', '7', '3'] },
])('a link with $query shows $shown', ({ query, shown }) => {
  expect(chosenSections(sections, query).map(({ id }) => id)).toEqual(shown)
})
