import { bananaPrompts } from './banana'

const [model, food, street, nature, portrait, , product, interior] = bananaPrompts

const poster = {
  title: '国潮海报',
  prompt:
    '一张喜庆的国潮海报，金色祥龙盘绕朱红宫门，祥云与牡丹铺满四周，暖金色光芒从中央散开，国潮插画风格，层次丰富，超清品质',
}

/** To start from, in the studio “即梦生图”. */
export const seedreamPrompts = [product, model, food, street, nature, portrait, poster, interior]
