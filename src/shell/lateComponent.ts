import { type Component, defineAsyncComponent } from 'vue'

/** A component whose code follows after the first frame. On a bad network it is asked for until it arrives. */
export const lateComponent = <Late extends Component>(loader: () => Promise<{ default: Late }>) =>
  defineAsyncComponent({
    loader,
    onError: (_error, retry, _fail, attempts) => setTimeout(retry, attempts * 1000),
  })
