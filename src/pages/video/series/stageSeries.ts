import { type PriceList, roundPoints } from '@/points/points'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { type Check, hasPoints, type NamedText, passesWords } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asNumber, asRecord, asText, listOf } from '@/utils/values'
import { pointsDue } from './completeSeries'
import type { SeriesKind } from './kinds'
import { orderSeries } from './order'
import { readStage } from './prompts'
import { pickSeriesStages, type ProcessStage } from './stages'

/** Points for one picture. */
function unitPrice(prices: PriceList, project: string): number {
  const table = asRecord(prices.value([project, 'model']))
  return asNumber(table['gpt-image-2'] ?? Object.values(table)[0], 10)
}

/** Other series may still order pictures, which are paid from the same balance: it falls while they do. */
const leavesEnough: Check = async ({ total = 0 }) => {
  const balance = pointsDue() ? await useUserStore().getUserBalance() : undefined
  const due = pointsDue()
  if (!due || balance === undefined || balance >= total + due) return true
  dialogs.toast({ title: `上一组过程图还需 ${roundPoints(due)} 积分，余额不够再生成一组`, duration: 3000 })
  return false
}

/** Each stage is paid for by itself, so the words of all are looked at before the first one is ordered. */
const wordsOf = (look: string, stages: ProcessStage[]): NamedText[] => [
  ['形象描述', look],
  ...stages.flatMap(({ name, desc }, place) =>
    [name, desc].map((text): NamedText => [`第 ${place + 1} 阶段`, text]),
  ),
]

/** A picture of a series, or its cover, has long words of its own. Among them stands how the woman looks. */
const isPicturePrompt = (prompt: string) => /当前阶段：|^小红书笔记封面图/.test(prompt)
const lookIn = (prompt: string) =>
  isPicturePrompt(prompt) ? /外貌特征为：(.*?)，(全程是|与过程图保持)同一个人/s.exec(prompt)?.[1] : prompt

export const industryOf = ({ industries }: SeriesKind, value: string) =>
  industries.find((industry) => industry.value === value) ?? industries[0]!

/** One studio for each kind of before-and-after series. */
export const stageSeries = (kind: SeriesKind) =>
  defineStudio({
    form: {
      industry: kind.industries[0]!.value,
      mode: 'ai' as 'ai' | 'upload',
      prompt: '',
      photo: [] as string[],
      ratio: '9:16',
      count: 5,
      stages: pickSeriesStages(kind.industries[0]!.stages, 5),
    },
    projects: [kind.project],
    takes: {
      given(form, { prompt, face_image, prompts, total_count }) {
        const look = lookIn(prompt)
        if (look) form.prompt = look
        else if (face_image) Object.assign(form, { mode: 'upload', photo: [asText(face_image)] })
        const industry = kind.industries.find(({ projectName }) =>
          prompt.includes(kind.words.theme(projectName)),
        )
        if (!industry) return
        form.industry = industry.value
        const written = listOf(prompts).flatMap((text) => readStage(asText(text)) ?? [])
        // While some are missing, it begins with the usual ones.
        const isWhole = written.length > 1 && written.length === asNumber(total_count)
        if (isWhole) form.count = written.length
        form.stages = pickSeriesStages(industry.stages, form.count)
        if (isWhole) form.stages.forEach((stage, place) => Object.assign(stage, written[place]))
      },
    },

    job({ industry, mode, prompt, photo: [photo = ''], ratio, stages }, prices) {
      const isUpload = mode === 'upload'
      const price = unitPrice(prices, kind.project)
      return {
        price,
        // The cover costs as much as a stage.
        total: roundPoints(price * (stages.length + 1)),
        checks: [
          !isUpload && !prompt.trim() && '请输入基准形象描述，或切换到「上传图片」',
          isUpload && !photo && '请上传基准形象照片',
          hasPoints,
          leavesEnough,
          passesWords(wordsOf(isUpload ? '' : prompt, stages), 'Video.Create'),
        ],
        // The first picture may take a minute and a half.
        leavesPageOpen: true,
        request: async () =>
          orderSeries({
            kind,
            industry: industryOf(kind, industry),
            description: prompt.trim(),
            photo: isUpload ? photo : '',
            ratio,
            stages,
            unitPrice: price,
          }),
        success: {
          text: '整组过程图已提交，预计需要几分钟完成。可前往作品页「图文」查看进度。',
          clears: ['prompt', 'photo'],
        },
        works: { nav: 'image' },
      }
    },
  })
