/*
 * Turns a raw row of the team list into display values, with a substitute for a missing name or
 * date.
 */
import { formatDateTime } from '@/utils/time'
import { asNumber, asText, type Fields } from '@/utils/values'

const contributions = [
  'first_vip_contribute',
  'first_point_contribute',
  'second_vip_contribute',
  'second_point_contribute',
]

/** Somebody whom the user `ownId` has invited, or whom one of those has. */
export function readMember(row: Fields, ownId: number | undefined) {
  // NaN equals nothing, so a row without an id matches no user, and an unknown user matches no
  // row.
  const isOwn = (id: unknown) => ownId !== undefined && asNumber(id, NaN) === Number(ownId)
  return {
    avatar: row.avatar,
    nickname: asText(row.nickname) || '用户',
    levels: [...(isOwn(row.first_uid) ? ['一级'] : []), ...(isOwn(row.second_uid) ? ['二级'] : [])],
    joinedAt: formatDateTime(row.create_at) || '--',
    earned: contributions.reduce((sum, name) => sum + asNumber(row[name]), 0).toFixed(2),
  }
}
