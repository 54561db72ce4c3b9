/*
 * Hands each test an account built from its context, even when the test never names it.
 */
import { test as base } from '@playwright/test'
import { accountFor, type TestAccount } from './account'

export { expect } from '@playwright/test'

export const test = base.extend<{ account: TestAccount }>({
  account: [async ({ context, baseURL }, use) => use(await accountFor(context, baseURL!)), { auto: true }],
})
