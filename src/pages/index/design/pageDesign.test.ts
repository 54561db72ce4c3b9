import { beforeEach, describe, expect, it } from 'vitest'
import { refuse, sentMethods, serve, success } from '@/service/http/testing'
import { usePageDesign } from './pageDesign'

const own = [{ id: 'section_1', type: 'banner', config: { height: 200 } }]
/**
 * The fields are widened to unknown so that cases can put in a version as text or leave out the
 * sections.
 */
const tenant = { enabled: true as unknown, version: 3 as unknown, sections: own as unknown }
const fresh = { ...tenant }
let hasDesign = true

beforeEach(() => {
  // The object is changed in place, because the handler below reads it anew at each request.
  Object.assign(tenant, fresh)
  hasDesign = true
  serve((method) => {
    const { enabled, version, sections } = tenant
    if (method === 'PageDesign.GetVersion') return success({ enabled, version })
    // The version can answer while the design itself fails, which a case gets by setting hasDesign
    // to false.
    return hasDesign ? success({ enabled, version, sections }) : refuse(500, '忙')
  })
})

/** Opens the app, and tells whether its home page is the designed one, before and after the service has answered. */
async function visit() {
  // Calling usePageDesign again reads the cache again, as a fresh start of the app would.
  const { isDesigned, loadDesign, ...design } = usePageDesign()
  // Has to be read before loadDesign, which may change it.
  const atOnce = isDesigned.value
  await loadDesign()
  return { atOnce, later: isDesigned.value, types: design.sections.value.map(({ type }) => type), ...design }
}

const builtIn = ['hero_cards', 'grid_menu', 'banner', 'waterfall']

it('follows the switch of the tenant, also without a new version', async () => {
  expect(await visit()).toMatchObject({ atOnce: false, later: true, types: ['banner'] })
  // The version stays 3, so the switch alone is updated in the cache. The second visit still
  // starts with the design, the third no longer does.
  tenant.enabled = false
  expect(await visit()).toMatchObject({ atOnce: true, later: false })
  expect(await visit()).toMatchObject({ atOnce: false, later: false })
  tenant.enabled = true
  expect(await visit()).toMatchObject({ atOnce: false, later: true, types: ['banner'] })
  // Four visits need one download, since the sections stay in the cache while the design is
  // switched off.
  expect(sentMethods().filter((method) => method === 'PageDesign.GetDesign')).toHaveLength(1)
})

describe('a phone that knows the design', () => {
  // Fills the cache with version 3 and its banner before each case.
  beforeEach(visit)

  it('keeps it without network', async () => {
    serve(refuse(500, '忙'))
    expect(await visit()).toMatchObject({ atOnce: true, later: true, types: ['banner'] })
  })

  it('keeps it when the new one does not come, and takes that the next time', async () => {
    // The text '3' differs from the number 3, as versions are compared strictly, so a new design
    // is asked for.
    Object.assign(tenant, { version: '3', sections: [{ id: 'a', type: 'blank' }, ...own] })
    hasDesign = false
    const failed = await visit()
    // The failed download is not written to the cache, which still holds the old version. The next
    // visit therefore sees a difference again and retries.
    expect([failed.types, failed.error.value]).toEqual([['banner'], 'GetDesign 请求失败'])
    hasDesign = true
    expect((await visit()).types).toEqual(['blank', 'banner'])
  })
})

// The switch is on in both cases, but a design needs at least one section whose id does not
// contain _default.
it.each([
  { tenant: 'has designed nothing', sections: undefined, types: builtIn },
  {
    tenant: 'has kept the built-in sections',
    sections: [{ id: 'x_default_1', type: 'blank' }],
    types: ['blank'],
  },
])('stays classic when the tenant $tenant', async ({ sections, types }) => {
  Object.assign(tenant, { sections })
  expect(await visit()).toMatchObject({ later: false, types })
})

// Broken JSON, a plain text and an object without a list of sections all count as an empty cache,
// so the design is loaded afresh.
it.each(['{', '"text"', '{"designEnabled":true,"hasCustomDesign":true}'])(
  'takes %s in the cache for none',
  async (cached) => {
    localStorage.setItem('home_page_design_cache', cached)
    expect(await visit()).toMatchObject({ atOnce: false, later: true })
  },
)
