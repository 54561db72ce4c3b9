import { expect, test } from './fixtures'

test('a song in the history is finished, ordered again and deleted', async ({ page, account }) => {
  await account.signIn({ points: 60, works: 'samples' })
  await page.goto('/h5/#/pages/music/history')
  const songs = page.getByRole('listitem')
  await expect(songs).toHaveCount(2)
  await expect(songs.getByText('生成中')).toBeVisible()
  await account.speed(60)
  await expect(songs.getByText('已完成')).toHaveCount(2)

  await songs.first().getByRole('button', { name: '播放' }).click()
  await expect(songs.first().getByRole('button', { name: '停止' })).toBeVisible()

  await songs.first().getByRole('button', { name: '重新生成' }).dblclick()
  await expect(page.getByText('消耗 50 积分')).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(songs).toHaveCount(3)
  await expect(songs.getByText('已完成')).toHaveCount(3)
  expect(await account.points()).toBe(10)

  await songs.first().getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(songs).toHaveCount(2)
})
