/*
 * Holds the texts and example pictures that teach users how to film or photograph a face for a new
 * avatar, as plain data with one tutorial for videos and one for photos.
 */
import { cdnUploadsBase } from '@/utils/site'

export interface Tutorial {
  title: string
  /** What the good example does right. */
  right: string[]
  /**
   * The blur is a flag and not a picture of its own: the photo tutorial reuses the good example
   * with it.
   */
  wrong: { picture: string; label: string; isBlurred?: boolean }[]
  notes: string[]
}

/**
 * Takes the bare file name, so 'duoren' ends in uni/duoren.png below the uploads base.
 */
const pictureOf = (name: string) => `${cdnUploadsBase}uni/${name}.png`

export const rightPicture = pictureOf('zhengque')
const covered = pictureOf('dangzhu')
const outOfFrame = pictureOf('chukuang')
const fromTheSide = pictureOf('celian')
const several = pictureOf('duoren')

/**
 * Checked with satisfies, so the keys video and photo stay known to the type while each entry must
 * still be a full Tutorial.
 */
export const tutorials = {
  video: {
    title: '视频拍摄教程',
    right: ['开始说话前，有嘴巴闭合画面', '不要遮挡嘴巴', '没有拍侧脸', '保持人物一直出现在画面'],
    wrong: [
      { picture: covered, label: '挡住嘴巴' },
      { picture: outOfFrame, label: '人脸出框' },
      { picture: fromTheSide, label: '侧脸拍摄' },
      { picture: several, label: '多人出镜' },
    ],
    notes: [
      '支持 mp4、mov、avi 格式，文件不超过 200MB',
      '视频时长 2~120 秒，建议 10~60 秒',
      '建议 720p 或 1080p，其他分辨率由系统自动处理',
      '帧率 15~60 fps，建议 H.264 编码',
      '开始说话前，请保持嘴巴闭合 2 秒',
    ],
  },
  photo: {
    title: '图片教程',
    right: ['正面清晰人脸', '不要遮挡五官', '单人照片', '光线充足'],
    wrong: [
      { picture: covered, label: '遮挡五官' },
      { picture: fromTheSide, label: '侧脸拍摄' },
      { picture: rightPicture, label: '模糊不清', isBlurred: true },
      { picture: several, label: '多人合照' },
    ],
    notes: [
      '支持 jpg、png 格式，文件不超过 10MB',
      '请使用正面清晰人脸，建议 720p 以上',
      '仅限单人，不要使用合照',
      '光线充足，五官无遮挡',
    ],
  },
} satisfies Record<string, Tutorial>
