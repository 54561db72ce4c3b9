import { onUnmounted } from 'vue'
import { type AppEvents, events } from '@/shell/events'
import { pageStack } from '@/shell/pages'
import { usePage } from '@/shell/pages/hooks'

/** Hears an app-wide event while this page is on top. The pages beneath live on and must not answer, too. */
export function usePageEvent<Name extends keyof AppEvents>(
  name: Name,
  listener: (payload: AppEvents[Name]) => void,
) {
  const page = usePage()
  onUnmounted(events.on(name, (payload) => pageStack.top?.id === page.id && listener(payload)))
}
