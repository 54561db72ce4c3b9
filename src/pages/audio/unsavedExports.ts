import { ref } from 'vue'
import { useSession } from '@/service/session/session'
import { localStore } from '@/utils/localStore'

/** A speech that was paid for as a video. No list has it, so it is kept here until it lies on the phone. */
export interface Export {
  video: string
  /** Of the sound alone. */
  audio: string
}

/** The service keeps no results for longer. */
const week = 7 * 86_400

/** What names its owner outlives a cleared cache and the login of another account. */
const place = () => {
  const owner = useSession().OWNER ?? ''
  return { owner, key: `UNSAVED_EXPORTS_${owner}` }
}
const changes = ref(0)

function all(): Export[] {
  void changes.value
  return localStore.get<{ exports: Export[] }>(place().key)?.exports ?? []
}
function keep(exports: Export[]) {
  const { owner, key } = place()
  if (exports.length) localStore.set(key, { owner, exports }, week)
  else localStore.remove(key)
  changes.value++
}

/** Those of this account, the newest first. Pages that show them follow every change. */
export const unsavedExports = {
  all,
  add: (made: Export) => keep([made, ...all()]),
  remove: (made: Export) => keep(all().filter(({ video }) => video !== made.video)),
}
