import { computed, reactive, shallowRef, watch } from 'vue'
import { askRecord } from '@/service/askService'
import { saysNo } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { useUserStore } from '@/service/user'
import { onPageShow } from '@/shell/pages/hooks'
import { type ListState, usePagedList } from '@/ui/list/usePagedList'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import {
  type AvatarService,
  type AvatarTab,
  type DigitalHumanAvatar,
  faceOf,
  isOfOrder,
  isSame,
  loadAvatars,
  prepareAvatar,
} from './avatars'

interface AvatarForm {
  tab: AvatarTab
  avatar: DigitalHumanAvatar | null
}

const hasFaceOf = (one: DigitalHumanAvatar) => (other: DigitalHumanAvatar) =>
  siteConfig.fullUrl(faceOf(one)) === siteConfig.fullUrl(faceOf(other))

/**
 * The avatars that a page offers, loaded at each visit, and its choice among those of the tab: it stays for as long as
 * that avatar exists, and an empty one becomes the first of the list.
 */
export function useAvatars(form: AvatarForm, service: AvatarService) {
  const user = useUserStore()
  const listOf = (tab: AvatarTab) =>
    usePagedList(async () => ({ list: await loadAvatars(service, tab) }), Infinity)
  const lists = { public: listOf('public'), my: listOf('my'), liveportrait: listOf('liveportrait') }
  const own = [lists.my, lists.liveportrait]

  const shown = computed(() => lists[form.tab])
  /** The photo of an earlier order, which may stand in no list of this page. */
  const orderedPhoto = shallowRef<DigitalHumanAvatar>()
  const items = computed(() => {
    const listed = shown.value.items.value
    const photo = form.tab === 'liveportrait' ? orderedPhoto.value : undefined
    return photo && !listed.some(hasFaceOf(photo)) ? [photo, ...listed] : listed
  })
  const isVisitor = computed(() => form.tab !== 'public' && !user.TOKEN)
  const state = computed<ListState>(() => (isVisitor.value ? 'empty' : shown.value.state.value))

  const load = () =>
    Promise.all([lists.public, ...(user.hasLogin() ? own : [])].map(({ reload }) => reload()))
  onPageShow(load)
  watch(
    () => user.TOKEN,
    () => {
      for (const list of own) list.clear()
      void load()
    },
  )

  function keepChoice() {
    // Whoever must sign in anew finds their choice again.
    if (isVisitor.value || state.value === 'loading' || state.value === 'failed') return
    const { avatar: chosen } = form
    if (chosen && isOfOrder(chosen)) return findOrdered(chosen)
    form.avatar = items.value.find((avatar) => isSame(avatar, chosen)) ?? items.value[0] ?? null
  }
  /** An order does not tell whether its avatar is one of the user's own. */
  function findOrdered(ordered: DigitalHumanAvatar) {
    if (ordered.isPhoto) orderedPhoto.value = ordered
    const listed = items.value.find(hasFaceOf(ordered))
    if (!listed && !ordered.isPhoto && user.TOKEN && lists.my.state.value === 'loading') return
    const own = listed ? undefined : lists.my.items.value.find(hasFaceOf(ordered))
    if (own) form.tab = 'my'
    form.avatar = listed ?? own ?? items.value[0] ?? null
  }
  watch([() => form.tab, () => form.avatar, items, state, lists.my.state], keepChoice, { immediate: true })

  let awaitsNew = false
  /** By a tap of the user. The service may need a moment before a platform avatar can speak for them. */
  function choose(avatar: DigitalHumanAvatar) {
    form.avatar = avatar
    awaitsNew = false
    const canBegin = avatar.isUnprepared && !avatar.isAwaited && avatar.video_url
    if (service.prepare && form.tab === 'public' && canBegin) void prepare(service.prepare, avatar)
  }
  async function prepare(method: string, avatar: DigitalHumanAvatar) {
    try {
      if (await prepareAvatar(method, avatar.id, '形象同步失败')) return await lists.public.reload()
      lists.public.items.value = lists.public.items.value.map((other) =>
        isSame(other, avatar) ? { ...other, isAwaited: true } : other,
      )
      if (form.tab === 'public') uiKit.toast('形象同步中，请稍候再试')
    } catch (error) {
      // The submit prepares it, too: only a reason of the service is worth a word now.
      if (form.tab === 'public' && saysNo(error)) showFailure(error, '形象同步失败')
    }
  }

  /** Asks for a tab's list anew and looks for one of them. */
  async function find(tab: AvatarTab, id: string) {
    await lists[tab].reload()
    return lists[tab].items.value.find((avatar) => isSame(avatar, { id }))
  }
  /** It will be the chosen one, unless the user chooses another in the meantime. */
  function awaitNew() {
    awaitsNew = true
  }
  function takeNew(avatar: DigitalHumanAvatar) {
    if (awaitsNew && form.tab === (avatar.isPhoto ? 'liveportrait' : 'my')) choose(avatar)
  }
  /** Deletes one of the user's own. */
  async function remove(avatar: DigitalHumanAvatar) {
    await askRecord(service.remove, { id: avatar.id }, { verb: 'post' }).catch((error) => {
      // Another phone may have deleted it.
      void load()
      throw error
    })
    for (const list of own) list.items.value = list.items.value.filter((other) => !isSame(other, avatar))
  }

  const chosen = computed(() => form.avatar)
  return reactive({
    items,
    chosen,
    state,
    choose,
    find,
    awaitNew,
    takeNew,
    remove,
    reload: () => shown.value.reload(),
  })
}

export type Avatars = ReturnType<typeof useAvatars>
