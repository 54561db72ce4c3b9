/*
 * Describes an image studio as data: its form, the inputs that edit it, the choices, the price,
 * the checks and the request. The field names under media and options point to keys of form, so
 * they must be renamed together. The functions in the row receive the current form or the price
 * list as arguments and keep no state of their own. A chosen model thus flows from the options
 * into the form, and from there into both the price and the request body.
 */
import { hasPoints, hasPrompt, passesModeration } from '@/components/vk-studio-frame/checks'
import { defineStudio } from '@/components/vk-studio-frame/studio'
import serum from '@/static/images/serum.webp'
import toy from '@/static/images/toy.webp'

/**
 * Each ratio is its own label. The automatic choice is not in here, because it needs a label of
 * its own and is put in front where the options are listed.
 */
const ratios = ['1:1', '3:4', '4:3', '9:16', '16:9'].map((value) => ({ value, label: value }))
/**
 * The value stays a number, as count is in the form, and the label is text: 2 is shown as "2张".
 */
const copies = [1, 2, 4].map((value) => ({ value, label: `${value}张` }))

/** The image studios. What one of them needs besides its row stands in its own page. */
export const studios = {
  banana: defineStudio({
    title: '生图改图',
    form: { prompt: '', images: [] as string[], aspect_ratio: '1:1', count: 1, model: 'banana2' },
    prompt: {
      title: '图片描述',
      placeholder:
        '用AI生成你想要的图片。描述画面内容、风格、构图…例如：一位模特在纯白背景前微笑展示护肤品，柔光从侧面打过来，电商摄影风格，高清细节…',
      warnFrom: 1800,
      polish: {
        label: 'AI智能优化',
        instruction: '请将下面的描述优化成适合生成图片的提示词，```\n',
        done: 'AI优化完成',
      },
      quick: [
        {
          title: '模特展示产品',
          prompt:
            '一位专业模特面带微笑，双手托起产品展示给镜头，柔和的侧光勾勒轮廓，纯白背景干净简洁，电商产品摄影风格，高清细节',
        },
        {
          title: '美食摄影',
          prompt:
            '一碗热气腾腾的红烧牛肉面摆在深色木桌上，葱花翠绿，暖色侧逆光照亮汤面，浅景深虚化背景，美食杂志摄影风格，超清质感',
        },
        {
          title: '城市街景',
          prompt:
            '雨后傍晚的城市街道，湿润路面倒映着霓虹招牌，行人撑伞走过斑马线，蓝紫色环境光，电影感街头摄影风格，画面锐利高清',
        },
        {
          title: '自然风光',
          prompt:
            '清晨的雪山湖泊，薄雾缓缓掠过平静水面，松林倒影清晰可见，金色晨光照亮山尖，广角构图，风光摄影大片风格，八千像素画质',
        },
        {
          title: '人物肖像',
          prompt:
            '一位短发女孩坐在落地窗边安静地看书，午后阳光洒在脸颊和发梢上，神情温柔自然，柔焦背景，胶片人像摄影风格，肤质细腻高清',
        },
        {
          title: 'AI创意插画',
          prompt:
            '一只戴红围巾的橘猫坐在月亮上钓星星，深蓝夜空飘着纸船，柔和的月光洒满画面，治愈系绘本插画风格，色彩丰富，线条细腻高清',
        },
        {
          title: '电商产品图',
          prompt:
            '一瓶玻璃精华液立在浅绿色圆形展台上，旁边点缀水珠与绿叶，清透的顶光带出柔和投影，极简电商主图风格，材质真实，高清渲染',
        },
        {
          title: '室内设计',
          prompt:
            '奶油色调的现代客厅，弧形布艺沙发搭配原木茶几，大面积落地窗引入柔和自然光，绿植点缀角落，室内设计效果图风格，写实高清',
        },
      ],
    },
    media: [
      {
        field: 'images',
        title: '参考图片',
        note: '可选，最多 10 张',
        hint: '* 可上传多张参考图，用于融合主体、风格或做角色一致性',
        max: 10,
      },
    ],
    options: [
      {
        field: 'aspect_ratio',
        title: '图片尺寸',
        hint: '* 自动：由模型按提示词自行决定尺寸',
        look: 'ratio',
        choices: [{ value: 'auto', label: '自动' }, ...ratios],
      },
      {
        field: 'model',
        title: '模型',
        look: 'model',
        choices: [
          { value: 'banana2', label: '专业版', note: '质感真实，文字清晰', picture: serum },
          { value: 'banana', label: '快速版', note: '更快出图，适合试想法', picture: toy },
        ],
      },
      { field: 'count', title: '生成数量', choices: copies },
    ],
    projects: ['banana'],
    // The tenant's price for the chosen model comes first. Without one, banana costs 8 and any
    // other model 10, so a model added to the choices also costs 10 until it gets a case here.
    price: ({ model }, prices) => prices.price(['banana', 'model', model], model === 'banana' ? 8 : 10),
    templates: {
      title: '创意特效',
      empty: '暂无创意特效，敬请期待',
      params: { project_code: 'banana', limit: 20 },
      done: '已填入模板内容',
      // A template replaces all pictures in the form by its single one. Without a picture it
      // leaves those that are there, and nothing else is filled in at this point.
      fill: (form, { input_image_url }) => {
        if (input_image_url) form.images = [input_image_url]
      },
    },
    checks: [hasPrompt('请先输入提示词'), passesModeration(), hasPoints],
    submit: {
      method: 'Video.Create',
      loading: '提交中...',
      copies: 'together',
      silent: true,
      partly: 'success',
      // The pictures go out as JSON text, so an empty list becomes "[]". The number of copies is
      // not part of the body; copies above says how they are handled.
      body: ({ form: { model, prompt, aspect_ratio }, media }) => ({
        model,
        prompt,
        images: JSON.stringify(media('images')),
        aspect_ratio,
        type: 'image',
      }),
    },
    success: { text: '您的图片任务已提交，预计需要几分钟完成。是否前往作品页查看进度？' },
    works: { nav: 'image' },
    result: { module_code: 'image_gen', module_title: 'AI图片生成', module_icon: '🖼️' },
  }),
}
