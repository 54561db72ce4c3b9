import { events } from '@/shell/events'
import { useUserStore } from './user'

/**
 * Shows everywhere what the service has changed in the user's points, membership or commission, or may have: call it
 * also when the answer was lost. Resolves when the user's record is there, or could not be read.
 */
export async function showAccountChange() {
  events.emit('points:changed')
  await useUserStore()
    .getUserInfo({ hasChanged: true })
    .catch(() => undefined)
}
