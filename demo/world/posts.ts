/*
 * Builds the feed that already exists when the demo starts, from one table row for each post. A
 * row names its author, and the lookup among the technicians supplies the account id and the face
 * that personal pictures are drawn with. All of this happens while the module loads, after the
 * technicians are built, so a wrong name stops the start and not a later request. The comments
 * below it are plain lines that belong to no particular post.
 */
import { rowsOf } from './places.ts';
import { technicians } from './technicians.ts';

/**
 * name | hours ago | likes | pictures | text
 *
 * A picture that begins with `@` shows the person who posts it: `scripts/demo-media/posts.ts` draws each that stands
 * here. A ↵ begins another line.
 */
const table = `
沈知夏 | 0.4 | 38 | @street packed-bag | 第一单在翠苑，已经出门啦。今天风大，进门先让我捂热手再开始，凉手碰脖子那一下太难受了。
梁思远 | 1.2 | 64 | @night late-shift cup-of-tea | 滨江的灯还亮着一半。↵刚从一位后端同学家出来，他说昨晚发版到三点。我说兄弟，我懂，我以前也是写代码的，你这个肩胛提肌已经在报 500 了。
罗小满 | 2.5 | 51 | foot-bath herbs fresh-towels | 桶洗了三遍，草本包今天换了新的：艾叶、生姜、一点点花椒。冬天脚凉的人，泡到微微出汗就好，别贪久。
徐桂芬 | 3.1 | 127 | @room | 昨天那个小姑娘又打电话来，说脖子不疼了。我跟她讲，不疼了也要把电脑垫高！年轻人总是好了就忘。
陈屿 | 4.6 | 43 | running-shoes @lake sunrise | 早上绕西湖一圈，十公里，配速不提了。跑完自己给自己放松小腿，才体会到客人说的“酸爽”到底是什么。
蓝彩云 | 6 | 72 | herbs moxa @park green-corner | 外婆寄来的草药到了，一打开整个屋子都是山里的味道。畲族人泡脚讲究“头汤要烫，二汤要养”，有机会慢慢讲给你们听。
姜若兰 | 8 | 89 | thank-you-flowers | 收到客人送的花！她说上次按完睡了整整九个小时，醒来以为自己穿越了。哈哈哈哈我能笑一天。
高嘉树 | 10 | 35 | @room running-shoes massage-table | 三个坐办公室也能做的动作：↵1. 靠墙站，后脑勺贴墙，收下巴，保持十秒↵2. 双手在背后扣住，肩膀往后打开↵3. 单脚踩在椅子上，身体往前压，拉大腿前侧↵4. 每做一组喝一口水↵5. 每个小时站起来一次，哪怕只是去接水↵6. 晚上躺平，小腿搭在沙发上五分钟↵做完还酸的话，再来找我。
陆采薇 | 13 | 58 | late-shift candlelight | 最后一单结束，客人睡着了。灯调暗，门轻轻带上。晚安，杭州。
乔一诺 | 16 | 47 | @rain rainy-day on-the-way | 下雨天路上多留了二十分钟，结果提前到了。在楼下等了一会儿才上去，约好几点就是几点。
周牧之 | 19 | 29 | studying certificate | 康复科这个月的笔记写满了一本。今天学到：腰疼不一定是腰的问题，先看看髋。看不准的，我会请你先去医院。
何简 | 22 | 66 | running-shoes @park | 有人问半马第二天能不能马上按。可以，但不要重！第一天只做轻的放松，第三天再来处理小腿和臀。赛后别一屁股坐下，走一走。
宋禾 | 25 | 94 | steamed-buns @room tea-with-a-colleague | 我妈从丽水带来的，分给今天的每一位客人一个。吃不完的我自己解决，不用担心浪费。
顾清和 | 28 | 41 | candlelight warm-stones green-corner cup-of-tea | 吸气四拍，停一拍，呼气六拍。睡不着的时候不用数羊，数呼吸就好。
谢大勇 | 31 | 33 | cupping | 拔罐颜色深不等于病重，别吓自己。洗澡等四个小时。
苏砚青 | 34 | 52 | packed-bag fresh-towels new-oil massage-table gua-sha moxa | 很多人问包里都有什么。从左到右：床单和毛巾（一客一换）、精油两瓶、折叠床、刮痧板、艾条。还有一双自己的拖鞋，不用给我找鞋套。
袁小川 | 38 | 77 | noodles @street | 按完肩膀，客人非要请我吃面。我说杭州的面嘛，温柔得很，下次带你去吃真正的四川小面，保证出汗比艾灸还快。
温书意 | 42 | 46 | @room scroll | 以前画图的时候，鼠标永远放得太远。右肩疼的设计师们，把鼠标往里挪十厘米，今天就挪。
林小鹿 | 46 | 24 | studying cup-of-tea | 考试周限定：下沙的同学们，背书背到脖子僵的，来找我聊聊天。我也刚考完证，懂你们。
石磊 | 50 | 39 | basketball massage-table @park | 龙舟队训练日，一个下午放松了八个背。这群人的背，像搓衣板。
傅南乔 | 54 | 55 | basketball @street running-shoes | 球队赢了！脚踝缠了三个，小腿放松了五双，嗓子喊哑一个（我自己）。
杜若溪 | 58 | 83 | late-shift cup-of-tea candlelight | 失眠那半年，我试过所有办法。后来发现最有用的是：睡前一小时把手机放在客厅，让人按按头，或者自己用指腹慢慢梳头，一百下。
赵玉珍 | 63 | 118 | gua-sha @room | 老手艺，不图快。一个部位做透，比全身蹭一遍强。古荡的老邻居们，下周我都在。
程乐瑶 | 68 | 61 | dog @room | 今天的客人有一只非常粘人的大狗，全程把头搁在我脚背上。我一动不敢动，按得特别稳。
马文轩 | 74 | 70 | noodles foot-bath | 兰州人在杭州第九年，终于找到一家敢说自己是牛肉面的牛肉面。吃完去按脚，手是热的，心也是热的。
白云舒 | 80 | 48 | warm-stones candlelight new-oil | 热石要先放在自己手腕内侧试温度，再碰客人。这一步省不了，做了十年还是每次都试。
孟识君 | 86 | 57 | scroll green-corner @park | 昨晚画的竹子。老师说竹叶要“逆锋起，顺势收”，我说这不就是揉捻嘛。
沈知夏 | 92 | 102 | thank-you-flowers cup-of-tea @room | 一位阿姨的女儿留言说，妈妈术后第一次愿意自己走下楼了。我只是每周去陪她做做放松，功劳是她自己的。但今天真的很开心。
吴振海 | 98 | 44 | @lake | 小时候我爸出海回来，就往地上一趴，让我踩他的腰。那时候哪知道这就是手艺。
江晚晴 | 105 | 36 | cup-of-tea @night | 未来科技城的同学们，中午一小时够做一个肩颈。我带折叠床，会议室就行，按完你还能赶上一点半的会。
叶知秋 | 112 | 31 | certificate @room | 今天拿到上岗证啦！师傅说“力气再大一点”，我回去练了两个月。新人一枚，欢迎来约。
冯春燕 | 120 | 53 | cupping noodles | 湖南人问你“受得住不”，不是客气，是真的在问。受不住要讲哦，莫硬撑。
丁浩然 | 128 | 27 | studying packed-bag | 本子上记着每位客人：哪里紧，哪边睡，喜欢安静还是聊天，家里的猫叫什么。下次来，从上次停下的地方开始。
郑雅琴 | 137 | 68 | fresh-towels | 今天洗了十四条床单。大太阳，晒出来一股香味，客人躺上去会先闻一下，真的。
方宛秋 | 146 | 40 | new-oil green-corner | 新到两支。一支像雨后的草地，一支像晒过的橘子皮。你挑。
余佳期 | 156 | 59 | two-of-us gift | 今天是双人单：结婚十周年的一对夫妻，先生偷偷订的。两个人一个打呼一个笑，我和搭档憋得好辛苦。
卢景行 | 166 | 34 | warm-stones @lake | 石头是自己去溪边挑的，扁的放背上，圆的握手里。摸得多了，每一块都认得。
许明微 | 177 | 62 | moxa herbs @room | 家里三代都做这个。奶奶说，艾要三年陈，心要一分急也没有。
欧阳朔 | 189 | 49 | @night candlelight | 今晚的背景音是海浪。客人说像回到了舟山老家，然后就没声音了——睡着了。
秦朗月 | 201 | 45 | @room massage-table | 有人看见我就说：“轻一点轻一点。”我还没开始呢！力气大的人，才更知道怎么收。
章伯庸 | 214 | 96 | cup-of-tea moxa scroll | 铺子关了，手没闲着。泡一壶茶，等老主顾来。急什么。
阮青禾 | 228 | 38 | on-the-way @street | 过江去市中心的一天。隧道堵了，提前打了电话，客人说没事正好把饭吃完。
孙国梁 | 243 | 54 | fresh-towels packed-bag | 床单四个角，折成直角。当兵时练的，改不了，也不想改。
韩静姝 | 259 | 33 | studying green-corner | 进修第三周。安静地学，安静地练。周末见。
简宁 | 276 | 42 | steamed-buns @street | 从上海回来看爸妈，第一件事是吃小笼，第二件事是给我爸按肩膀。他说：“手艺比上次好。”上次他说的也是这句。
唐亦辰 | 294 | 37 | running-shoes sunrise | 千岛湖环湖骑行季。骑完一百四十公里的腿，摸上去像木头。先泡脚，再放松，明天你还能下楼梯。
罗小满 | 313 | 73 | cat | 爬了六楼，开门的是一只猫。它检查了我的泡脚桶，表示通过。
梁思远 | 334 | 88 | scroll cup-of-tea | 写给所有写代码的人：屏幕上沿和眼睛一样高，键盘往里收，椅子坐满。每提交一次代码，就转一次脖子。不要等到手麻才来找我，那时候我只能劝你去医院。
姜若兰 | 356 | 65 | cake colleagues @room | 同事给我过生日！蛋糕上写的是“手到病除”，我说使不得使不得，我们这是放松，不是看病。
陈屿 | 380 | 50 | @lake swimming-goggles | 肩袖劳损的人，先别急着游自由泳。蛙泳也别猛蹬。先把肩胛骨找回来。
苏砚青 | 405 | 39 | on-the-way | 电动车换了新电池，城西到城北不用再担心推着走。
徐桂芬 | 432 | 140 | colleagues | 带了三个徒弟，最小的今天出师。我没哭，是艾烟熏的。
顾清和 | 461 | 56 | sunrise @park | 五点半的西湖文化广场，只有我和扫地的叔叔。他现在也会做猫式伸展了。
宋禾 | 492 | 60 | green-corner cat cup-of-tea herbs | 休息日。什么都不做，也是一种放松。
乔一诺 | 525 | 43 | packed-bag | 手机、充电宝、雨衣、备用床单、备用的备用床单。准时不是靠跑的，是靠准备的。
蓝彩云 | 560 | 79 | @lake foot-bath herbs sunrise moxa green-corner thank-you-flowers colleagues fresh-towels | 回了一趟景宁，把路上看到的都拍给你们。山还是那座山，外婆还是先问我吃饭没有。
沈知夏 | 598 | 91 | two-of-us certificate | 和师父的合照。八年前她跟我说，手下面是一个人，不是一块肉。我一直记着。
高嘉树 | 640 | 32 | basketball | 深蹲膝盖响，不一定是坏事；深蹲腰疼，一定是姿势。约一次，我站你旁边看五分钟。
马文轩 | 690 | 47 | foot-bath cup-of-tea | 脚底怕痒的人，请提前告诉我。上次那位客人笑得把水踢到了天花板。
林小鹿 | 745 | 28 | gift thank-you-flowers | 师傅送我的出师礼：一双很软的鞋。她说以后路要自己走，走远一点。
`;

/**
 * Times are relative, so the feed looks equally fresh whenever the demo starts. Whoever uses a
 * post has to subtract its hours from a moment of their own.
 */
interface EarlierPost {
  readonly accountId: string;
  /**
   * May be a fraction: 0.4 is 24 minutes. The rows stand in rising order of this number and
   * nothing sorts them, so a new row has to go where its age belongs.
   */
  readonly hoursAgo: number;
  readonly likeCount: number;
  /** Below `demo/media/posts`, without the ending. */
  readonly pictures: readonly string[];
  /**
   * May hold several lines. In the table a real line break would end the row, hence the ↵ that is
   * replaced when the row is read.
   */
  readonly text: string;
}

/** What technicians have shown before the start, the newest first. */
export const earlierPosts: readonly EarlierPost[] = rowsOf(table).map(
  ([name, hours, likes, pictures = '', text = '']) => {
    // Names link the two tables, so renaming a technician means renaming them here too. One
    // technician may have several rows, and each becomes a post of its own.
    const author = technicians.find((technician) => technician.name === name);
    // Also narrows the type: below this line `author` is known to exist.
    if (!author) throw new Error(`${name} is no technician`);
    // Takes the file name without folder and ending: `/demo/media/faces/woman-03.webp` gives
    // `woman-03`. It is undefined for technicians without a photo, whose rows therefore use no `@`
    // pictures; the name would come out as `undefined-` and the rest.
    const face = author.photoUrl?.match(/([^/]+)\.webp$/)?.[1];
    return {
      accountId: author.accountId,
      hoursAgo: Number(hours),
      likeCount: Number(likes),
      pictures: pictures.split(' ').map((picture) => picture.replace('@', `${face}-`)),
      text: text.replaceAll('↵', '\n'),
    };
  },
);

/** What customers write below such posts. */
export const comments = `
手法真的好，上次按完一觉到天亮
请问周末还有空吗？
看饿了……
羡慕你的客人
下雨天注意安全呀
已经约了，明天见！
这个动作我做了三天，脖子真的松了
每次看你发动态都觉得很安心
猫：本喵批准了
想给爸妈约一次，老人家能做吗？
准时这一点必须点赞
原来包里有这么多东西
我也是写代码的，被说中了
哈哈哈哈哈笑出声
辛苦了，早点休息
上次忘了说谢谢，那天真的帮了大忙
求同款精油的名字
等你来萧山！
第一次约上门有点紧张，看了动态就放心了
照片好好看
请继续发，爱看
我妈说你比我还贴心
收藏了，今晚就试
这碗面在哪里！
`
  .trim()
  .split('\n');
