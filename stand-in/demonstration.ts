import { clientNamed, createAccount } from './state'

/** The account of everyone who opens the demonstration, and its code, which never runs out. */
export function prepareDemonstration() {
  const phone = '13800138000'
  const code = '246810'
  const client = clientNamed('')
  client.codes.set(phone, { code, expiresAt: Infinity })
  createAccount(client, { phone, nickname: '林小满', level: 3, points: 1286, productions: 20 })
  return { phone, code }
}
