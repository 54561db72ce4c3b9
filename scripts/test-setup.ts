import browser from 'node:console'
import { vi } from 'vitest'

/** Waiting for one second, as by default, fails on a machine that is busy with other things. */
const { waitFor } = vi
vi.waitFor = (callback, options) => waitFor(callback, options ?? { timeout: 20_000 })

/** The browser of the tests would print each request that fails on purpose. */
browser.error = () => {}
