/** The sample pictures by words that a prompt may hold. */
const pictures: [RegExp, string[]][] = [
  [/熊猫/, ['panda']],
  [/猫|cat/i, ['cat-1', 'cat-2', 'cat-3', 'cat-4']],
  [/口红/, ['lipstick']],
  [/礼盒|新年/, ['gift']],
  [/咖啡/, ['coffee']],
  [/火箭|太空/, ['rocket']],
  [/机器人/, ['robot']],
  [/耳机/, ['headphones']],
  [/仙人掌/, ['cactus']],
  [/蘑菇/, ['house']],
  [/冰淇淋/, ['icecream']],
  [/行星|土星/, ['planet']],
  [/鸭/, ['duck']],
  [/海|船|日落|落日/, ['sea']],
  [/水墨|国风|山水/, ['ink']],
  [/月|宇航/, ['moon', 'moon-wide']],
  [/湖|雪山/, ['lake']],
  [/客厅|房间|装修|家居/, ['room']],
  [/城市|霓虹|夜/, ['neon']],
  [/护肤|产品|商品|精华/, ['serum']],
  [/人像|写真|女孩/, ['girl']],
  [/甜|蛋糕|食/, ['donut']],
  [/^/, ['toy', 'sea', 'moon', 'lake', 'ink', 'donut']],
]

export const sample = (file: string) => `/uploads/sample/${file}`

/** A picture that suits the prompt. The copies of one job differ where there are several. */
export function samplePicture(prompt: string, copy = 0) {
  const names = pictures.find(([words]) => words.test(prompt))![1]
  return sample(`${names[copy % names.length]}.webp`)
}

export function sampleClip(prompt: string) {
  const clips: [RegExp, string][] = [
    [/猫|cat/i, 'cat'],
    [/水墨|国风/, 'ink'],
    [/湖|雪山/, 'lake'],
  ]
  return clipNamed(`clip-${clips.find(([words]) => words.test(prompt))?.[1] ?? 'sea'}`)
}

export const clipNamed = (name: string) => ({
  result_url: sample(`${name}.mp4`),
  cover_url: sample(`${name}.webp`),
})
