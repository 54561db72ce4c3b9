import { baseLookPresets, coverOutfits } from './looks'
import type { ProcessStage } from './stages'
import { processStageTables } from './stageTables'

export interface Industry {
  value: string
  label: string
  /** Stands in the prompts and the note. */
  projectName: string
  stages: readonly ProcessStage[]
}

/** What the pictures of one kind of series say of their own. */
interface SeriesWords {
  /** The works take a series' title from what stands before "，当前阶段：". */
  subject: (projectName: string) => string
  theme: (projectName: string) => string
  /** Who may be seen blurred in the background. */
  staff: string
  framing?: string
  /** What must not cover her eyes, and where they stay open all the same. */
  eyes: { covers: string; lying: string }
  /** What a real photo looks like, and how the woman changes from stage to stage. */
  progress: string
  cover: {
    look: () => string
    framing?: string
    mood: string
    subtitles: string
    tags: (name: string) => string
  }
  /** For the service, which makes a cover from it should the phone leave none. */
  shortCover: (projectName: string) => string
}

export interface SeriesKind {
  title: string
  /** As the service and the price list call it. */
  project: string
  industries: readonly Industry[]
  /** Goes along with the records of a series. */
  industry?: string
  placeholder: string
  presets: readonly { title: string; prompt: string }[]
  /** What the woman on the photo agrees to. */
  purpose: string
  countHint: string
  stagesTitle: string
  /** The first and the last stage have a weight. */
  withWeights?: boolean
  words: SeriesWords
}

const realPhoto =
  '整体像用真实相机随手抓拍的生活照：自然光线、自然景深，神态与姿势不摆拍，背景真实；不要影楼精修、证件照感、过度磨皮、塑料质感或明显的 AI 痕迹'

const outfit = () => coverOutfits[Math.floor(Math.random() * coverOutfits.length)]!
const idealFigure = () =>
  `呈现健康塑形后的理想状态：体态匀称挺拔、身姿轻盈、精神状态饱满自信，穿着：${outfit()}（服装需整洁得体、全身衣着完整，符合中国人日常穿衣习惯），神态自信舒展、带自然微笑，`

export const kinds = {
  medical: {
    title: '医美过程图',
    project: 'medical_process',
    industries: [
      { value: 'skin', label: '皮肤护理', projectName: '皮肤护理', stages: processStageTables.skin },
      { value: 'medical', label: '医美', projectName: '医美', stages: processStageTables.medical },
    ],
    placeholder: '描述这位女性的基础形象，如：25岁中国女性，鹅蛋脸，皮肤白皙，黑色长发，正面素颜…',
    presets: baseLookPresets.medical,
    purpose: '医美过程图生成（基准人物形象锁定）',
    countHint: '* 2–10 个阶段，首阶段为术前，末阶段为恢复',
    stagesTitle: '护理阶段',
    words: {
      subject: (projectName) => `医美${projectName}过程图`,
      theme: (projectName) => `医美${projectName}`,
      staff: '护理人员',
      eyes: { covers: '刘海/手/毛巾/面膜/饰品', lying: '躺卧、接受护理、敷面膜' },
      progress: `${realPhoto}，保留真实的皮肤纹理与毛孔。整组图是护理前后的对比，肌肤随阶段逐步变好：前期肤色略暗沉，带轻微真实瑕疵（肤色不均、淡痘印、细纹、毛孔略粗）；中期逐渐改善、变亮；后期通透水润；最后阶段细腻无瑕、焕发光泽。瑕疵只到日常肌肤的程度，不得出现红肿、溃烂、淤青、畸形或夸张的病变。全程是同一张脸、同一个人（指身份与五官一致，不是表情一致），只有肤质在变化。`,
      cover: {
        look: () =>
          '人物呈现护理或治疗后的理想状态：肌肤通透水润、细腻有光泽，气色自然红润，神态自信舒展、带自然微笑，姿态优雅，画面干净高级。',
        mood: '营造专业医美机构的质感氛围',
        subtitles: '「从素颜到焕亮」「一图看懂全过程」',
        tags: (name) => `「#${name}」「#变美记录」`,
      },
      shortCover: (projectName) =>
        `小红书笔记封面图，主题：医美${projectName}效果展示，人物呈现护理/术后完成后的理想状态，肌肤透亮水润、气色自然红润，神态自信舒展、带自然微笑，必须双眼睁开、眼睛清晰可见，画面干净高级，整体色调温暖高级、明快通透，高清质感。`,
    },
  },
  slim: {
    title: '瘦身过程图',
    project: 'slim_process',
    industries: [{ value: 'slim', label: '健康塑形', projectName: '瘦身', stages: processStageTables.slim }],
    industry: '瘦身',
    placeholder: '描述这位女性的基础形象，如：28岁中国女性，鹅蛋脸，长直发，身材微胖，正面全身照…',
    presets: baseLookPresets.slim,
    purpose: '过程图生成（基准人物形象锁定）',
    countHint: '* 2–10 个阶段，首阶段为术前基准，末阶段为效果稳定',
    stagesTitle: '阶段',
    withWeights: true,
    words: {
      subject: () => '瘦身塑形过程图',
      theme: () => '健康塑形',
      staff: '塑形师',
      framing:
        '构图为自然的人物全身照：请使用全身正面站姿，人物完整入镜，姿势自然放松、便于集中展示整体体态；建议拍摄距离适中，环境中可包含室内或户外的日常场景。请拍摄正常角度的生活照，不要使用俯拍、仰拍或夸张透视，不要拍摄只含局部的特写；人物穿着得体整洁、全身衣着完整，站姿或坐姿自然，身体朝向保持一致，便于观者对比整体体态变化。',
      eyes: { covers: '刘海/手/毛巾/饰品', lying: '躺卧、休息' },
      progress: `${realPhoto}，保留真实的皮肤纹理与衣物褶皱，尤其不能像同一张照片被拉伸变形，体态变化要自然可信。整组图是健康塑形过程的影像记录，整体体态随阶段逐步改善：前期体态偏圆润放松，是真实的日常状态；中期逐渐挺拔、轮廓更轻盈；后期匀称挺拔、精神面貌明显更好；最后呈现健康匀称、有活力的理想体态，神态自信从容。变化体现在体态、姿态与精神上，同一拍摄角度下各阶段之间肉眼可见。★ 始终是同一个人，脸型、五官结构、发型一致，只有体态在变化。★ 穿着得体、干净整洁、全身衣着完整，为日常运动装或休闲装，不得暴露或透视，不得出现泳装、内衣或裸露。★ 后期阶段绝不能病态消瘦、脸颊凹陷或皮包骨，必须健康匀称、有活力。★ 不得出现伤口、淤青、红肿、疤痕、医疗管线或任何医疗血腥画面。`,
      cover: {
        look: () => `人物${idealFigure()}姿态大方，画面干净高级，传递积极健康的生活方式。`,
        framing:
          '构图需包含完整的人物全身（全身或大半身入镜），姿态自然舒展，不要只拍脸部特写；不要出现暴露、透视、泳装、内衣或任何裸露身体的画面；',
        mood: '营造专业塑形机构的质感氛围',
        subtitles: '「从丰满到紧致」「一图看懂全过程」',
        tags: () => '「#瘦身」「#身材管理」「#减脂记录」',
      },
      shortCover: () =>
        `小红书笔记封面图，主题：健康塑形效果展示，人物全身入镜，${idealFigure()}必须双眼睁开、眼睛清晰可见，画面干净高级，整体色调温暖高级、明快通透，高清质感。`,
    },
  },
} satisfies Record<string, SeriesKind>
