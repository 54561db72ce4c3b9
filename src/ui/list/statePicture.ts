import { h } from 'vue'
import { lateComponent } from '@/shell/lateComponent'

/** The picture of an empty or failed list. Few need it at once, so it comes with what follows every start. */
export const VkStatePicture = lateComponent(
  () => import('./vk-state-picture.vue'),
  () => h('svg', { 'aria-hidden': true }),
)
