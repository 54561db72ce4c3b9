import { computed, ref, shallowRef } from 'vue'
import { rawServiceGet } from '@/service/rawServiceGet'
import { storage } from '@/shell/storage'
import { asRecord, asText, type Fields, rowsOf } from '@/utils/values'

/** A part of the home page as the tenant has designed it. */
export interface DesignSection {
  id: string
  type: string
  config?: Fields
}

export interface DesignGlobal {
  bg_color: string
  header_bg_color: string
}

interface PageDesign {
  /** The tenant has switched the design on. */
  designEnabled: boolean
  /** Any value; another one means another design. */
  version: unknown
  global: DesignGlobal
  /** In the order of the screen. */
  sections: DesignSection[]
}

const cacheKey = 'home_page_design_cache'
const patience = 10_000

export const defaultGlobal: DesignGlobal = {
  bg_color: '#F5F6FA',
  header_bg_color: 'linear-gradient(180deg, #DCE8FB 0%, #E9EFFC 80%, #F3F6FD 100%)',
}

/** Stands where a tenant has designed nothing. */
export const DEFAULT_SECTIONS: DesignSection[] = [
  { id: 'hero_default', type: 'hero_cards' },
  { id: 'grid_default', type: 'grid_menu' },
  { id: 'banner_default', type: 'banner' },
  { id: 'feed_default', type: 'waterfall' },
]

const isCustom = ({ id }: DesignSection) => asText(id) !== '' && !asText(id).includes('_default')

function readDesign({ sections, global, version }: Fields, designEnabled: boolean): PageDesign {
  const { bg_color, header_bg_color } = asRecord(global)
  const own = rowsOf(sections)
  return {
    designEnabled,
    version: version ?? null,
    global: {
      bg_color: asText(bg_color) || defaultGlobal.bg_color,
      header_bg_color: asText(header_bg_color) || defaultGlobal.header_bg_color,
    },
    sections: own.length ? (own as unknown as DesignSection[]) : DEFAULT_SECTIONS,
  }
}

function readCache(): PageDesign | undefined {
  const cached = asRecord(storage.get(cacheKey))
  return Array.isArray(cached.sections) ? readDesign(cached, cached.designEnabled === true) : undefined
}

function writeCache(design: PageDesign) {
  const { designEnabled, sections } = design
  // The first frame in index.html, which is there before this code, looks for these two at the beginning.
  const flags = { designEnabled, hasCustomDesign: sections.some(isCustom) }
  storage.set(cacheKey, { ...flags, ...design, _t: Date.now() })
}

/** The tenant's design of the home page: the one of the last visit at once, until the service has answered. */
export function usePageDesign() {
  const design = shallowRef(readCache())
  const loading = ref(true)
  const error = ref('')

  function keep(latest: PageDesign) {
    design.value = latest
    writeCache(latest)
  }

  async function renew() {
    const answer = await rawServiceGet('PageDesign.GetVersion', patience)
    if (!answer) return
    const { enabled, version } = asRecord(answer)
    // Switched off, the design itself stays: it may be switched on again.
    if (design.value && typeof enabled === 'boolean' && enabled !== design.value.designEnabled)
      keep({ ...design.value, designEnabled: enabled })
    if (design.value && design.value.version === version) return

    const latest = await rawServiceGet('PageDesign.GetDesign', patience)
    if (!latest) throw new Error('GetDesign 请求失败')
    const isEnabled = Boolean(asRecord(latest).enabled)
    // Until it can be drawn, the usual page stays.
    if (isEnabled) await import('./dynamic-section.vue').catch(() => undefined)
    keep(readDesign(asRecord(latest), isEnabled))
  }

  async function loadDesign() {
    loading.value = true
    error.value = ''
    try {
      await renew()
    } catch (failure) {
      console.error('[PageDesign] 加载首页配置失败:', failure)
      error.value = (failure as Error).message || '加载失败'
    } finally {
      loading.value = false
    }
  }

  const sections = computed(() => design.value?.sections ?? DEFAULT_SECTIONS)
  const hasCustomDesign = computed(() => sections.value.some(isCustom))
  const designEnabled = computed(() => design.value?.designEnabled ?? false)
  return {
    sections,
    globalConfig: computed(() => design.value?.global ?? defaultGlobal),
    loading,
    error,
    /** The home page shows it. */
    isDesigned: computed(() => designEnabled.value && hasCustomDesign.value),
    loadDesign,
  }
}
