/*
 * Serves the app's fixed texts, such as agreements, help and the tutorial, as small HTML
 * documents. An article is stored as an opening and headed sections, and is put together only when
 * a request names it.
 */
import { asText, refuse, type Call, type PublicMethods } from '../service'
import { tenant } from '../tenant'

interface Article {
  title: string
  /** What comes before the first heading. */
  opening: string
  /**
   * Maps each heading to its paragraph, in the order of display. A heading of digits alone, such
   * as '1', would jump to the front, because objects list integer keys first; '1. 选一个工具' keeps its
   * place.
   */
  sections: Record<string, string>
}

const name = tenant.tenant_name

/**
 * The keys are the names that a request sends in body.name, so renaming one makes its article
 * unreachable under the old name.
 */
const articles: Record<string, Article> = {
  user: {
    title: '用户协议',
    opening: `欢迎使用${name}。请您在注册前阅读本协议；完成登录即表示您已理解并同意以下内容。`,
    sections: {
      账号: '您使用手机号注册账号。请妥善保管手机和验证码，不要将账号转借他人。如发现账号异常，请及时联系客服。',
      创作内容:
        '您上传的素材应为您本人所有或已获得授权。作品由人工智能生成，发布时请按规定标明。请勿制作违法、侵权或冒充他人的内容。',
      积分: '创作会消耗积分，所需数量在提交前显示。任务失败时，积分自动退回您的账号。',
      作品保存: '作品保存 7 天，请及时下载到手机。到期后作品会被清除，无法恢复。',
      服务调整: '我们可能更新功能或价格，并提前在应用内公告。您可以随时停止使用并申请注销账号。',
    },
  },
  privacy: {
    title: '隐私政策',
    opening: `${name}只收集提供服务所需的信息。本政策说明我们收集什么、用来做什么，以及您的权利。`,
    sections: {
      我们收集的信息:
        '手机号用于登录；您上传的图片、视频和录音用于完成您提交的创作；设备型号和系统版本用于适配与安全。',
      人脸与声音: '制作数字分身或复刻声音前，我们会单独征得您的同意。您可以在设置中随时撤回。',
      保存与保护: '信息加密传输，保存在中国境内。作品和素材到期后删除，登录日志依法至少保存 6 个月。',
      共享: '我们不出售您的信息。只有在完成创作所必需时，素材才会交给受约束的模型服务商处理。',
      您的权利: '您可以查看、更正、删除您的信息，或注销账号。如有疑问，请通过客服中心联系我们。',
    },
  },
  use: {
    title: '服务说明',
    opening: '几步完成一件作品。',
    sections: {
      开始创作: '选择工具或模板，写下想要的画面，也可以上传参考图，然后点击“立即生成”。',
      查看作品: '生成需要几十秒到几分钟。您可以离开页面，完成后在“作品”中查看和保存。',
      没有达到预期: '把主体、场景和光线写得更具体，或换一张更清晰的参考图，再试一次。',
    },
  },
  vip: {
    title: '会员服务协议',
    opening: '会员在有效期内享有以下权益。',
    sections: {
      会员权益: '使用会员专享模板，并按会员价使用积分。权益以开通页面显示的为准。',
      有效期: '会员自付款成功时生效，到期后自动结束，不会自动续费。',
      退款: '会员属于数字服务，开通后不支持无理由退款；因我们的原因无法使用时，请联系客服处理。',
    },
  },
  about: {
    title: `关于${name}`,
    opening: `${name}帮助每个人用一句话做出好作品：图片、视频、数字分身和音乐，都在这里。`,
    sections: {},
  },
  tutorial: {
    title: '新手教程',
    opening: '三分钟学会做出第一件作品。',
    sections: {
      '1. 选一个工具':
        '首页和工具箱里有图片、视频、数字分身和音乐。不知道选什么，可以先点一个模板的“做同款”。',
      '2. 写下想要的画面': '先写主体，再写场景、光线和风格。例如：“戴围巾的小猫玩偶，纯色背景，柔和棚拍光”。',
      '3. 在作品里等结果': '图片通常几十秒，视频几分钟。作品保存 7 天，请及时下载。',
      遇到问题: '在“我的”中打开意见反馈，选择问题类型并附上截图，客服会在“我的消息”里回复您。',
    },
  },
}

/**
 * Looks the article up by name and joins its parts: one paragraph for the opening, then a heading
 * and a paragraph for each section. 'about' has no sections, so its content is the opening alone.
 */
function findArticle({ body }: Call) {
  const article = articles[asText(body.name)]
  if (!article) return refuse(404, '文章不存在')
  // Titles and texts enter the HTML as they stand, so a literal < or & in an article has to be
  // written as an entity.
  const sections = Object.entries(article.sections).map(([title, text]) => `<h3>${title}</h3><p>${text}</p>`)
  return {
    title: article.title,
    content: `<p>${article.opening}</p>${sections.join('')}`,
    create_at: '2026-12-01',
    view: 0,
  }
}

export const articleMethods: PublicMethods = {
  'Tenant.GetPublicArticle': findArticle,
  'Tenant.GetArticle': findArticle,
}
