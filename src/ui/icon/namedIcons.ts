/** Our drawings for the names that tenants know from an older set of icons. */
const olderNames: Record<string, string> = {
  'icon-shipin': 'ri-film-fill',
  'icon-tupian': 'ri-image-fill',
  'icon-gongju': 'ri-tools-fill',
  'icon-chuangzuo': 'ri-quill-pen-fill',
  'icon-fenxiao': 'ri-money-cny-circle-fill',
  'icon-AI': 'ri-robot-2-fill',
  'icon-wendang': 'ri-file-text-fill',
  'icon-yinyue': 'ri-music-2-fill',
  'icon-shezhi': 'ri-settings-3-fill',
  'icon-gouwuche': 'ri-shopping-cart-2-fill',
  'icon-shoucang': 'ri-star-fill',
  'icon-rili': 'ri-calendar-2-fill',
  'icon-sousuo': 'ri-search-2-fill',
  'icon-yonghu': 'ri-user-3-fill',
  'icon-huoyan': 'ri-fire-fill',
}

/** The class that draws the icon; undefined for an emoji, an unknown name and none. */
export const iconClass = (name: string): string | undefined =>
  name.startsWith('ri-') ? name : olderNames[name]
