import type { SavingWords } from '@/media/download/saveToAlbum'

/** One way to make a certificate photo from the user's own. */
export interface CertificateTool {
  name: 'crop' | 'background'
  /** The title of its page. */
  page: string
  method: string
  /** Below the project's prices; `usualPrice` counts where the tenant has set none. */
  price: string[]
  usualPrice: number
  /** The size or colour that is chosen at first. */
  usualChoice: string
  done: string
  failed: string
  saving: SavingWords
}

const closedAlbum = { title: '需要授权', confirmText: '去设置' }
const isNoFile = (reason: string) => /no such file/i.test(reason)

export const cropTool: CertificateTool = {
  name: 'crop',
  page: 'AI证件照',
  method: 'CertificatePhoto.CropToSize',
  price: ['crop', 'one_inch'],
  usualPrice: 1,
  usualChoice: '',
  done: '裁剪完成',
  failed: '裁剪失败，请重试',
  saving: {
    done: '已保存到相册',
    notLoaded: '保存失败，请预览后长按保存',
    notSaved: (reason) =>
      isNoFile(reason) ? '开发工具暂不支持直接保存，请点预览后长按保存' : '保存失败，请重试',
    closedAlbum: { ...closedAlbum, content: '请允许访问相册权限' },
    name: 'cert',
  },
}

export const backgroundTool: CertificateTool = {
  name: 'background',
  page: '换底色',
  method: 'CertificatePhoto.ChangeBackground',
  price: ['change_bg', 'default'],
  usualPrice: 5,
  usualChoice: '#FFFFFF',
  done: '处理成功',
  failed: '处理失败，请重试',
  saving: {
    running: '下载中...',
    closedAlbum: { ...closedAlbum, content: '请授权访问相册以保存图片' },
  },
}

/** `type` is what the service cuts by. A long name may go on in a second line where it has an unseen space. */
export const sizes = [
  { type: 'one_inch', name: '一寸', size: '295×413px' },
  { type: 'two_inch', name: '二寸', size: '413×579px' },
  { type: 'small_one_inch', name: '小一寸', size: '260×378px' },
  { type: 'small_two_inch', name: '小二寸', size: '413×531px' },
  { type: 'large_one_inch', name: '大一寸', size: '390×567px' },
  { type: 'large_two_inch', name: '大二寸', size: '413×626px' },
  { type: 'mandarin_test', name: '普通话水平测试', size: '390×567px' },
  { type: 'resume_one_inch', name: '简历照片\u200b(一寸)', size: '295×413px' },
  { type: 'social_security', name: '社保证\u200b(无回执)', size: '358×441px' },
  { type: 'driver_license', name: '驾驶证、驾照\u200b(无回执)', size: '413×626px' },
  { type: 'id_card', name: '身份证\u200b(无回执)', size: '358×441px' },
  { type: 'university_enrollment', name: '大学报名电子照', size: '295×413px' },
]

/** The size that a finished photo was cut to, by the order that it remembers. */
export const sizeIn = (order = '') => sizes.find(({ type }) => order.includes(`"size_type":"${type}"`))

export const colours = [
  { name: '透明', value: 'transparent' },
  { name: '浅蓝', value: '#B3D9FF' },
  { name: '蓝色', value: '#4A90E2' },
  { name: '深蓝', value: '#1E3A8A' },
  { name: '红色', value: '#FF4444' },
  { name: '深红', value: '#8B0000' },
  { name: '白色', value: '#FFFFFF' },
  { name: '灰色', value: '#F5F5F5' },
]

/** The service knows no transparent pictures. */
export const sentColour = (colour: string) => (colour === 'transparent' ? '#FFFFFF' : colour)
