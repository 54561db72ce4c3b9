import { events } from '@/shell/events'
import { pause } from '@/utils/pause'
import { hasLoginEnded } from './http'
import { useUserStore } from './user'

/** Milliseconds before each try: a lost answer must not leave the old points beside "积分已到账". */
const waits = [0, 1000, 4000, 15_000]

/**
 * Shows everywhere what the service has changed in the user's points, membership or commission, or may have: call it
 * also when the answer was lost. Resolves when the user's record is there, or could not be read.
 */
export async function showAccountChange() {
  const user = useUserStore()
  const token = user.getToken()
  for (const ms of waits) {
    if (ms) await pause(ms)
    if (user.getToken() !== token) return
    events.emit('points:changed')
    const isOver = await user.getUserInfo({ hasChanged: true }).then(() => true, hasLoginEnded)
    if (isOver) return
  }
}
