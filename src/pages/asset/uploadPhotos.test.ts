/*
 * Uploads small files against prepared answers and checks both the number returned and the last
 * toast. Each case lists one answer per photo, in the order of the uploads.
 */
import { expect, it } from 'vitest'
import { refuse, serve, success, toast } from '@/service/http/testing'
import { ShellFailure } from '@/shell/failure'
import { handleOf } from '@/shell/files'
import { uploadPhotos } from './uploadPhotos'

const stored = success({ url: '/uploads/1.png' })

it.each([
  { when: 'all arrive', answers: [stored, stored], says: '上传完成，成功 2/2', arrived: 2 },
  {
    when: 'one is too large',
    answers: [stored, refuse(400, '文件不能超过20MB')],
    says: '上传完成，成功 1/2：文件不能超过20MB',
    arrived: 1,
  },
  {
    when: 'the only one is refused',
    answers: [refuse(400, '文件不能超过20MB')],
    says: '上传失败：文件不能超过20MB',
    arrived: 0,
  },
  {
    when: 'the network is too slow',
    answers: [new ShellFailure('upload', 'timeout')],
    says: '上传失败：文件1上传超时，请检查网络后重试',
    arrived: 0,
  },
])('when $when, the user reads "$says"', async ({ answers, says, arrived }) => {
  // A copy, since the answers are used up one by one while the case's own list still gives the
  // number of photos.
  const left = [...answers]
  serve(() => left.shift()!)
  // File names count from 0 here, whereas the message about a timeout counts from 1.
  const photos = answers.map((_, place) => handleOf(new File(['x'], `${place}.png`)))
  expect(await uploadPhotos(photos, '')).toBe(arrived)
  expect(toast).toHaveBeenLastCalledWith(expect.objectContaining({ title: says }))
})
