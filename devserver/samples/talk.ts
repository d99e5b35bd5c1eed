/**
 * What the sample users have written to each other. A line is the writer's id and the text; an empty line is a pause
 * of some hours. `>3` after the id answers the message three lines up, `@4` in a group mentions a member, and braces
 * hold what isn't text: {image name}, {video name}, {voice seconds}, {file name title}, {place name|address|lat|lng},
 * {card id}, {recalled}.
 */
export interface Talk {
  /** How long ago the last line was written. */
  minutesAgo: number;
  /** How many lines at the end the others have not read yet. */
  unread?: number;
  lines: string;
}

/** Chats of user 1 with a friend. */
export const privateTalks: Record<number, Talk> = {
  2: {
    minutesAgo: 6,
    unread: 2,
    lines: `
2 小满，周六的徒步你去吗？
1 去呀，路线都画好了[嘿哈]
1 {file hike.pdf 云顶山徒步路线.pdf}
2 看了，680 米爬升，我这老腰[裂开]
1 带上登山杖就行，牧野那儿有多的
2 那我蹭一根
2 几点集合来着
1 七点半，六号线终点站 B 口
2 起得来算我输[捂脸]

1 {image sunrise}
1 去年这时候拍的，今年云海概率很大
2 太绝了吧！！这是手机拍的？
1 手机，调了一点点色
2 发我原图，我要当壁纸
1 晚上回家传你
2 好嘞

2 对了你上次说的那家咖啡豆叫什么
1 北纬二十五度，浅烘那款
2 下单了
1 这么快[破涕为笑]
2 打工人续命要紧[咖啡]

2 下班了没
1 刚出公司，地铁上
2 {voice 7}
1 哈哈哈哈你也太惨了
2 所以今晚必须吃顿好的
1 火锅？
2 {place 渝味老火锅（滨江店）|滨江中路 188 号 3 楼|30.2489|120.2104}
2 七点半，我先去排号，你慢慢来`,
  },
  3: {
    minutesAgo: 34,
    lines: `
3 在不在！
1 在
3 我家猫今天学会开冰箱了
1 ？？？
3 {image cat}
3 你看它这副若无其事的样子
1 好家伙，一脸无辜[旺柴]
1 冰箱里丢了什么
3 半条三文鱼
1 它是懂生活的

3 周末你们徒步，能带上我吗
1 当然，我拉你进群
3 不过我体力一般哦
1 没事，南枝也是第一次去，你俩作伴
3 那我放心了[爱心]
3 要不要买冲锋衣
1 这个天不用，带件防风的就好
3 收到

1 上次借你的书看完了吗
3 还剩最后两章，舍不得看完
1 看完记得讲讲，我还没看结局呢
3 别急，周六给你剧透一路[偷笑]
1 拒绝剧透！
3>1 晚了，凶手就是
3 {recalled}
1 算你有良心`,
  },
  4: {
    minutesAgo: 95,
    unread: 1,
    lines: `
4 云顶山我上周踩过点了，东麓那段台阶修好了
1 太好了，那就走东麓上西麓下
4 对，观景台能停二十分钟
4 {video camp}
4 山顶营地现在长这样，花都开了
1 也太舒服了！晚上能露营吗
4 能，要提前一天预约
1 那下次搞个过夜的
4 我来订，帐篷我有两顶

1 今天跑了吗
4 十公里，配速五分一
1 [强][强]
4 你也别只买跑鞋不跑步
1 扎心了老铁[心碎]

4 周六早上我开车，可以捎三个人
1 我、陈屿、晚晴，刚好
4 行，七点到你小区门口
4 别迟到，迟到的负责背水`,
  },
  5: {
    minutesAgo: 240,
    lines: `
1 南枝，我妈周日生日，想订一束花
5 好呀，阿姨喜欢什么颜色
1 她喜欢粉的和橙的，不要太素
5 明白，我配一束给你看
5 {image flowers}
5 这样的可以吗？用了洋甘菊和非洲菊
1 好看！就要这个[玫瑰]
5 周日上午十点前送到，地址发我
1 {place 梧桐里小区|文三路 426 号 6 幢|30.2782|120.1263}
5 记下了，卡片写什么
1 就写：妈，今天你最大
5 哈哈哈哈好，字我手写
1 多少钱呀
5 给你友情价，周末徒步帮我背水就行
1 成交[抱拳]`,
  },
  6: {
    minutesAgo: 1500,
    lines: `
6 首页改版的数据出来了
6 {image chart}
1 六月涨这么多！
6 新引导流程的功劳，你那版文案立功了
1 明天例会你讲还是我讲
6 你讲前半段，我讲技术那块
1 好，我今晚把稿子理一下
6 {file plan.pdf 三季度产品计划.pdf}
6 顺便看看这个，有问题直接批注
1 第二页的时间是不是写错了，八月怎么在七月前面
6 我去，眼花了，马上改
1 不急，明早之前就行

6 周末钓鱼去不去
1 周六要爬山
6 那周日
1 周日我妈生日[捂脸]
6 行吧，鱼也放假一周`,
  },
  7: {
    minutesAgo: 1900,
    lines: `
7 摄影课作业你拍了没
1 还没，你呢
7 拍了一百多张，一张都不满意
1 老师说要「窗边」，你就拍窗边呀
7 道理我都懂，可是光不听话[流泪]
1 下午三四点试试，侧光好看
7 {image cat}
7 借了晚晴家的猫当模特
1 这张就很好！直接交
7 真的吗，那我交了
1 信我[OK]`,
  },
  8: {
    minutesAgo: 2900,
    lines: `
1 王师傅，我车子过减速带咯噔响
8 前面还是后面
1 前面右边
8 八成是平衡杆胶套，开过来我看看
1 明天下午方便吗
8 方便，四点以后都在
8 {place 老王汽修|莫干山路 1418 号|30.3286|120.1102}

1 师傅我到门口了
8 直接开进来，停二号工位

8 换好了，试试还响不响
1 不响了，太感谢了[合十]
8 小毛病，收你八十
8 下次保养提前打个电话，不用排队
1 好嘞`,
  },
  9: {
    minutesAgo: 4300,
    lines: `
9 给你推荐个人，做陶艺的，特别有意思
9 {card 11}
1 许青山？我好像在哪听过
9 他在城西有个工作室，周末可以去捏杯子
1 想去！
9 那下个月约一次
1 约[耶]`,
  },
};

/** What user 1 has sent to the own devices. */
export const notesToSelf: Talk = {
  minutesAgo: 700,
  lines: `
1 取件码 7-3-2048
1 {file plan.pdf 三季度产品计划.pdf}
1 周日十点前确认花送到
1 {image sunrise}`,
};
