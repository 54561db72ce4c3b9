import { localStore } from '@/utils/localStore'

/** Stands for a WeChat user without an account, whom the next phone login joins to its own. Any other login ends it. */
export const bindToken = {
  keep: (token: string) => localStore.set('BIND_TOKEN', token, 600),
  get: () => localStore.get<string>('BIND_TOKEN') ?? '',
  drop: () => localStore.remove('BIND_TOKEN'),
}
