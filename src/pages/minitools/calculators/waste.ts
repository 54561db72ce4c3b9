/**
 * Sorts a typed thing into a class of waste by comparing its name with lists of known words.
 * classifyWaste goes over the classes in up to three rounds, from the strictest comparison to the
 * loosest, and the first hit ends the search. Within a round the order of the classes decides, so
 * moving a class or adding a word can change the answer for other names. Without a hit the answer
 * is undefined.
 */
export interface WasteClass {
  key: string
  name: string
  /** The bin it goes into. */
  alias: string
  icon: string
  color: string
  darkColor: string
  samples: string[]
  /**
   * Only these are searched; the samples play no part in it.
   */
  words: string[]
}

/**
 * Splits at each single blank, so in a list joined from several strings each but the last must end
 * in one, or two words melt into one.
 */
const words = (text: string) => text.split(' ')

/** In the order in which they are searched. */
export const wasteClasses: WasteClass[] = [
  {
    key: 'recyclable',
    name: '可回收物',
    alias: '蓝桶',
    icon: 'ri-recycle-fill',
    color: '#2F64F5',
    darkColor: '#1D4ED8',
    samples: ['纸箱', '塑料瓶', '易拉罐', '旧衣服'],
    words: words(
      '纸箱 纸盒 快递箱 报纸 书本 书籍 杂志 笔记本 打印纸 宣传单 纸板 硬纸板 塑料瓶 ' +
        '饮料瓶 矿泉水瓶 矿泉水 可乐瓶 塑料桶 塑料盒 塑料玩具 塑料盆 塑料衣架 玻璃瓶 酒瓶 ' +
        '玻璃杯 玻璃 罐头瓶 调料瓶 易拉罐 铝罐 铁罐 铁盒 金属 铁 铜 铝 不锈钢 锅 菜刀 ' +
        '剪刀 钥匙 旧衣服 衣服 裤子 裙子 外套 毛衣 鞋子 拖鞋 运动鞋 帽子 围巾 包 书包 ' +
        '背包 被子 毛毯 床单 枕套 窗帘 毛巾 毛绒玩具 玩偶 牛奶盒 饮料盒 利乐包 洗发水瓶 ' +
        '沐浴露瓶 洗衣液瓶 食用油桶 油桶 矿泉水桶 旧家电 手机 电脑 笔记本电源 键盘 鼠标 ' +
        '充电器 数据线 电线 充电宝 耳机 电风扇 电饭锅 微波炉 洗衣机 冰箱 电视 显示器 ' +
        '打印机 路由器 机顶盒 泡沫箱 泡沫板 纸袋 布袋 雨伞 衣架 金属餐具 勺子 叉子 保温杯 ' +
        '水杯 塑料杯 纸牌 信封 快递袋 气泡膜 铁皮 易拉罐拉环 平板电脑 相机 U盘',
    ),
  },
  {
    key: 'hazardous',
    name: '有害垃圾',
    alias: '红桶',
    icon: 'ri-skull-2-fill',
    color: '#EF4444',
    darkColor: '#DC2626',
    samples: ['电池', '灯管', '过期药品', '油漆桶'],
    words: words(
      '电池 充电电池 纽扣电池 锂电池 蓄电池 干电池 手机电池 电瓶 灯管 荧光灯 节能灯 灯泡 ' +
        '水银灯 卤素灯 药品 过期药品 药片 胶囊 药瓶 药膏 中药 针管 注射器 油漆 油漆桶 ' +
        '涂料 溶剂 杀虫剂 农药 除草剂 灭鼠药 消毒剂 温度计 水银温度计 水银 血压计 指甲油 ' +
        '染发剂 杀虫喷雾 胶片 相片 底片 X光片 墨盒 硒鼓 碳粉 化妆品 香水 酒精 废机油 ' +
        '机油 润滑油 化学试剂 实验废液 打火机 煤气罐',
    ),
  },
  {
    key: 'kitchen',
    name: '厨余垃圾',
    alias: '湿垃圾 · 绿桶',
    icon: 'ri-leaf-fill',
    color: '#10B981',
    darkColor: '#059669',
    samples: ['剩菜剩饭', '果皮', '菜叶', '蛋壳'],
    words: words(
      '剩饭 剩菜 米饭 面条 馒头 面包 饼干 蛋糕 糕点 饺子 包子 粥 汤 果皮 苹果皮 ' +
        '香蕉皮 橘子皮 西瓜皮 柚子皮 橙子皮 水果 苹果 香蕉 橘子 西瓜 菜叶 菜根 白菜 青菜 ' +
        '菠菜 芹菜 韭菜 葱 姜 蒜 辣椒 萝卜 土豆 红薯 蛋壳 鸡蛋壳 坚果壳 花生壳 瓜子壳 ' +
        '核桃壳 茶叶渣 茶叶 咖啡渣 咖啡 鱼刺 鱼骨 鸡骨 鸭骨 小骨头 排骨 虾壳 蟹壳 肉 ' +
        '猪肉 牛肉 鸡肉 内脏 鱼鳞 虾 鱼 蟹 剩汤 豆渣 豆制品 豆腐 玉米 玉米核 玉米须 ' +
        '花瓣 花枝 落叶 杂草 中药渣 药渣 酸奶 牛奶 过期食品 变质食物 方便面 泡面 香肠 ' +
        '火腿 果酱 蜂蜜 糖果 巧克力 零食 瓜子 花生',
    ),
  },
  {
    key: 'other',
    name: '其他垃圾',
    alias: '干垃圾 · 灰桶',
    icon: 'ri-delete-bin-fill',
    color: '#64748B',
    darkColor: '#475569',
    samples: ['卫生纸', '烟头', '口罩', '一次性餐盒'],
    words: words(
      '卫生纸 纸巾 面巾纸 湿巾 卫生巾 纸尿裤 尿不湿 湿厕纸 创可贴 棉签 口罩 一次性口罩 ' +
        '烟头 烟蒂 烟灰 烟盒 打火机壳 一次性餐盒 快餐盒 餐盒 塑料袋 保鲜膜 保鲜袋 ' +
        '一次性筷子 牙签 吸管 一次性手套 陶瓷 瓷碗 瓷盘 花盆 瓦片 砖 水泥 灰土 猫砂 ' +
        '宠物粪便 宠物尿垫 尿布 干燥剂 硅胶 橡皮 铅笔 圆珠笔 毛笔 胶带 便利贴 破损镜子 ' +
        '化妆棉 大骨头 榴莲壳 椰子壳 菠萝蜜 贝壳类 贝壳 坚硬果壳 核桃 旧毛巾 脏抹布 抹布 ' +
        '拖把 扫帚 扫把 刷子 海绵 百洁布 钢丝球 一次性纸杯 纸杯 泡面盒 泡面桶 薯片袋 ' +
        '零食袋 糖果纸 标签 胶带纸 牙刷 牙膏皮 发夹 皮筋 指甲 头发 灰烬 香灰 檀香灰 ' +
        '大件家具 床垫 沙发 安全套 暖宝宝 冰袋 防蚊贴 粘鼠板 樟脑丸',
    ),
  },
]

/**
 * Each of these stands word for word in a list above, so the first round finds it.
 */
export const popularWaste = words('纸箱 电池 香蕉皮 一次性餐盒 烟头 玻璃瓶 过期药品 猫砂 大骨头 旧衣服')

/** The class of a thing: by its very name, by a known thing in its name, or by a known thing that its name begins. */
export function classifyWaste(query: string): WasteClass | undefined {
  const name = query.trim()
  // Exact names go first: 泡面盒 belongs to "other", but 泡面 would put it in "kitchen" in the second
  // round. That round skips words of one character, or 包 would claim 面包屑 as recyclable before 面包
  // is reached. The third finds 温度计 for 温度.
  const classWith = (fits: (word: string) => boolean) => wasteClasses.find(({ words }) => words.some(fits))
  // A name of one character needs an exact hit: 纸 would otherwise get the first class that has it
  // in some word.
  if (!name) return undefined
  return (
    classWith((word) => word === name) ??
    classWith((word) => word.length > 1 && name.includes(word)) ??
    (name.length > 1 ? classWith((word) => word.includes(name)) : undefined)
  )
}
