/*
 * Builds the demo's technicians from one table, joining each row to a known person, a place and a
 * set of services. Parsing runs once at load, and needs the tables of places and services to be
 * ready, which the imports ensure. Much is derived from a row's position rather than written down,
 * so the order of the rows is data too. The two functions at the end work on the finished records:
 * one finds a technician by number, the other tells the signs of their birthday.
 */
import { accountIdOf, people } from '../people.ts';
import { type Place, placeNamed, rowsOf } from './places.ts';
import { type ServiceItem, servicesSignedBy } from './services.ts';

/** Someone who works for the platform, as they describe themselves. */
export interface Technician {
  /**
   * 1001 plus the row's index. A row inserted in the middle renumbers everybody after it.
   */
  readonly workerNo: string;
  /** Everybody can sign in with it. */
  readonly phone: string;
  /**
   * Derived from the phone number, so a different phone means a different account.
   */
  readonly accountId: string;
  /**
   * Also the key by which posts and `people` find a technician, so it has to be unique: `find`
   * stops at the first match.
   */
  readonly name: string;
  /**
   * Told by position: the first 29 rows are women. A woman added to the table has to go before 陈屿,
   * and the bound has to rise with her.
   */
  readonly gender: 'FEMALE' | 'MALE';
  /**
   * Undefined where the table has `-`, and then the portrait is missing as well.
   */
  readonly photoUrl: string | undefined;
  /** The same person at home or at work. */
  readonly portraitUrl: string | undefined;
  /**
   * Written as `YYYY-MM-DD`; `signsOf` splits it at the hyphens.
   */
  readonly born: string;
  readonly yearsExperience: number;
  readonly heightCm: number;
  readonly weightKg: number;
  readonly base: Place;
  /**
   * The table has kilometers: 12 becomes 12000.
   */
  readonly radiusMeters: number;
  /**
   * In the order of the catalogue, whatever the order of the signs in the row. A sign that no
   * service has is passed over in silence.
   */
  readonly services: readonly ServiceItem[];
  readonly introduction: string;
  /** What is out of the ordinary: `applying` (customers find them once they may work), `offline`, `busy`, `new`, `no-route`, `no-centre`, `taxi`, `transit`, `wechat`. */
  readonly marks: ReadonlySet<string>;
}

/** name | photo | born | years | cm | kg | base | km | services | marks | introduction */
const table = `
顾清和 | woman-01 | 1996-03-18 | 5 | 163 | 50 | 西湖文化广场 | 12 | 全肩头眠 | | 原来是瑜伽老师，讲究呼吸和节奏。第一次上门会先花五分钟问清楚你哪里不舒服。
方宛秋 | woman-02 | 1992-08-02 | 8 | 160 | 53 | 龙翔桥 | 15 | 全足油石 | | 喜欢安静做事，话不多，手很稳。随身带两种精油，香味由你挑。
沈知夏 | woman-03 | 1994-05-27 | 8 | 165 | 52.5 | 黄龙体育中心 | 20 | 全肩背头眠足 | | 擅长肩颈调理和中式推拿，手法细致，力道可以随时沟通。做完会教你两个办公室里就能做的拉伸。
何简 | woman-04 | 1999-11-09 | 3 | 168 | 55 | 星光大道 | 10 | 肩头伸 | | 体育大学毕业，跑过三次半马。特别懂得跑完步第二天的小腿。
苏砚青 | woman-05 | 1995-01-23 | 6 | 162 | 51 | 翠苑一区 | 12 | 肩背刮罐 | | 戴眼镜的那位。做事按步骤来，每一步都会先告诉你接下来要做什么。
许明微 | woman-06 | 1998-06-14 | 4 | 166 | 52 | 市民中心 | 15 | 全肩油眠 | | 家里三代做推拿，从小闻着艾草味长大。客人说我的手是热的。
罗小满 | woman-07 | 1997-05-21 | 4 | 158 | 49 | 拱宸桥 | 10 | 足头眠 | | 小满那天出生，所以叫小满。足浴桶和草本包都自己背，楼梯房也没问题。
姜若兰 | woman-08 | 1993-09-30 | 7 | 164 | 54 | 采荷人家 | 14 | 全油石 | | 爱笑，也爱听人讲话。想聊天我陪你聊，想睡觉我就不出声。
叶知秋 | woman-09 | 2000-10-08 | 2 | 161 | 48 | 江汉路口 | 8 | 肩头 | new | 刚满两年的新人，证书考得很认真。欢迎给我提意见。
徐桂芬 | woman-10 | 1966-04-12 | 31 | 157 | 58 | 德胜新村 | 8 | 全背灸刮罐 | transit | 在中医院推拿科做了三十年，退休后闲不住。年轻人坐姿不好，我会唠叨两句。
温书意 | woman-11 | 1996-12-25 | 5 | 167 | 53 | 文新家园 5 幢 | 12 | 全肩油 | | 以前做设计，颈椎病把我送进了推拿班。知道画图的人哪里最酸。
秦朗月 | woman-12 | 1991-07-19 | 9 | 170 | 60 | 奥体博览城 | 18 | 背伸全 | | 力气大，适合吃得住力的客人。受力小的也别担心，我收得回来。
宋禾 | woman-13 | 1998-02-11 | 4 | 159 | 50 | 蒋村花园如意苑 | 10 | 足头肩 | | 老家在丽水山里，会做青团。提前半小时出发是我的习惯。
陆采薇 | woman-14 | 1995-04-03 | 6 | 165 | 51 | 湖滨晴雨公寓 2 幢 | 12 | 全头眠油 | | 晚上的单接得多，动作轻，走的时候替你把灯关好。
乔一诺 | woman-15 | 1999-08-28 | 3 | 163 | 50 | 之江花园 | 15 | 肩背头 | | 说到做到，从没迟到过。万一堵车，会提前二十分钟告诉你。
阮青禾 | woman-16 | 1994-03-07 | 7 | 160 | 55 | 萧山人民广场 | 20 | 全肩足灸 | | 萧山本地人，过江的单也接。艾条用无烟的，不熏屋子。
白云舒 | woman-17 | 1990-10-16 | 10 | 166 | 56 | 钱江国际时代广场 | 15 | 全背石油 | busy | 在酒店水疗部做了六年主管，后来想离客人近一点，就自己出来了。
郑雅琴 | woman-18 | 1980-05-05 | 18 | 161 | 60 | 火车东站东广场 | 12 | 全足灸罐 | transit | 两个孩子的妈妈。做事利索，床单毛巾都是当天洗的。
江晚晴 | woman-19 | 1997-09-09 | 4 | 169 | 53 | 海创园 3 号楼 | 10 | 肩头眠 | | 常驻未来科技城，熟悉加班到九点的肩膀。午休时间也可以约。
赵玉珍 | woman-20 | 1968-12-01 | 28 | 156 | 57 | 古荡湾新村 | 6 | 背灸刮 | transit | 老手艺，慢功夫。一个小时就做一个部位，做透为止。
林小鹿 | - | 2001-04-18 | 2 | 162 | 48 | 下沙高教新村 | 10 | 肩头足 | new wechat | 师傅说我耐心最好。下沙的同学们考试周辛苦了，来放松一下。
程乐瑶 | woman-22 | 1993-01-31 | 8 | 164 | 57 | 长河老街 | 15 | 全油石眠 | | 嗓门大、心很细。上次聊过的事，下次来我还记得。
韩静姝 | woman-23 | 1996-06-06 | 5 | 163 | 50 | 三墩颐景园 | 12 | 全肩背 | offline | 人如其名，安静。最近在进修，周末才接单。
傅南乔 | woman-24 | 1992-11-20 | 8 | 168 | 55 | 五常家园 | 15 | 背伸肩 | taxi | 给一支业余篮球队做过两年队医助理。运动后的放松交给我。
杜若溪 | woman-25 | 1998-07-07 | 3 | 165 | 52 | 乔司新城 | 12 | 头眠肩 | no-centre | 失眠过半年，后来靠头部按摩慢慢睡着了，于是学会了它。
冯春燕 | woman-26 | 1989-03-21 | 12 | 159 | 54 | 近江新村 8 幢 | 10 | 全足刮罐 | | 湖南妹子，力道够辣。不过会先问你吃不吃辣。
蓝彩云 | woman-27 | 1995-08-15 | 6 | 162 | 51 | 良渚文化村 | 15 | 全灸油 | 畲族 | 来自景宁的畲族姑娘，跟外婆学的草药。泡脚的方子是自家的。
余佳期 | woman-28 | 1997-02-14 | 4 | 164 | 50 | 临平南苑 | 15 | 全肩头 | | 情人节出生，却总在情人节上班。两个人一起约，我带上搭档。
孟识君 | woman-29 | 1994-10-24 | 7 | 160 | 52 | 转塘象山 | 12 | 肩背眠 | no-route | 住在象山脚下，学过国画。觉得推拿和运笔一样，要有轻重缓急。
陈屿 | man-01 | 1993-06-30 | 7 | 178 | 70 | 黄龙体育中心 | 18 | 背伸全 | | 前国家二级游泳运动员。肩袖劳损的苦，我自己吃过。
周牧之 | man-02 | 1998-03-12 | 4 | 175 | 66 | 玉泉新村 | 10 | 肩背头 | | 白天在康复科实习，晚上接单。不懂的不会乱说，会劝你去医院看看。
吴振海 | man-03 | 1981-09-17 | 19 | 172 | 74 | 城站广场 | 15 | 全背刮罐 | taxi | 舟山渔民的儿子，手掌厚。跑船的人腰都不好，我就是从按我爸开始的。
梁思远 | man-04 | 1995-12-08 | 5 | 176 | 68 | 江汉路口 | 12 | 肩背伸 | | 写过四年代码，脖子比谁都懂程序员。滨江晚上十点以后的单我也接。
高嘉树 | man-05 | 1997-10-02 | 4 | 180 | 72 | 钱江世纪公园 | 15 | 伸背全 | | 健身教练出身，拉伸比按摩更拿手。会帮你看看深蹲姿势。
马文轩 | man-06 | 1991-05-14 | 9 | 173 | 69 | 小河直街 | 12 | 全足肩 | 回族 | 兰州人，来杭州第九年。除了拉面，按脚也是一绝。
谢大勇 | man-07 | 1979-02-26 | 20 | 170 | 75 | 九堡客运中心 | 15 | 全背罐刮 | transit | 话少力气大。九堡一带的老板们都认得我的电动车。
欧阳朔 | man-08 | 1994-01-19 | 6 | 177 | 71 | 吴山广场 | 12 | 油头眠 | busy | 学过三年声乐，说话轻。想听海浪声还是雨声，我手机里都有。
丁浩然 | man-09 | 1996-08-08 | 4 | 174 | 67 | 浦沿冠山小区 | 10 | 肩背伸 | new | 带着笔记本来，记下你每次的情况。第三次来你会发现差别。
章伯庸 | man-10 | 1963-11-03 | 36 | 168 | 65 | 南宋御街 | 6 | 背肩灸 | transit | 祖上开医馆，我开了三十年推拿铺子。不赶时间，慢慢来。
卢景行 | man-11 | 1992-04-25 | 8 | 179 | 73 | 西溪湿地周家村入口 | 15 | 全石油 | no-route | 在海岛度假村做过热石，石头都是自己挑的。夏天也有人点，说比空调房舒服。
孙国梁 | man-12 | 1977-07-01 | 22 | 171 | 72 | 望江家园东园 | 12 | 全背罐灸 | offline | 退伍军人，守时。被子叠得方，床单铺得平。
袁小川 | man-13 | 1999-01-05 | 3 | 176 | 64 | 仓前老街 | 10 | 头肩足 | | 四川人，爱摆龙门阵。你要是想睡，拍拍我，我马上闭嘴。
石磊 | man-14 | 1990-12-12 | 11 | 174 | 78 | 富阳恩波广场 | 20 | 背伸全 | | 名字里四块石头，手上功夫也硬。常给龙舟队做赛后放松。
简宁 | man-15 | 1998-09-23 | 3 | 178 | 66 | 静安寺 | 10 | 肩头眠 | | 住在上海，偶尔回杭州看父母。静安一带骑车二十分钟就到。
唐亦辰 | - | 1995-07-16 | 5 | 175 | 69 | 千岛湖广场 | 30 | 全伸背 | new no-centre | 在千岛湖给环湖骑行的人放松腿。照片过几天补上。
陆时远 | - | 1997-03-19 | 3 | 174 | 65 | 西湖文化广场 | 15 | 肩头 | applying new |
`;

export const technicians: readonly Technician[] = rowsOf(table).map((row, index) => {
  // The order here must match the columns of the table. The eleventh cell, the introduction, is
  // read further down as `row[10]`.
  const [name = '', photo = '', born = '', years, height, weight, base = '', km, signs = '', marks = ''] =
    row;
  // Someone who is also listed in `people` keeps the phone number from there, so both entries lead
  // to the same account.
  const known = people.find((person) => person.name === name);
  // Two digits complete the number: the first row gets 13800001001, the tenth 13800001010. Up to
  // 99 rows keep the length at eleven.
  const phone = known?.phone ?? `138000010${String(index + 1).padStart(2, '0')}`;
  // An unknown base throws here and stops the load. An empty cell of marks gives a set with one
  // empty string, so ask it with `has` and do not rely on its size.
  return {
    workerNo: `JS${1001 + index}`,
    phone,
    accountId: accountIdOf({ phone }),
    name,
    gender: index < 29 ? 'FEMALE' : 'MALE',
    photoUrl: photo === '-' ? undefined : `/demo/media/faces/${photo}.webp`,
    portraitUrl: photo === '-' ? undefined : `/demo/media/technicians/${photo}.webp`,
    born,
    yearsExperience: Number(years),
    heightCm: Number(height),
    weightKg: Number(weight),
    base: placeNamed(base),
    radiusMeters: Number(km) * 1000,
    services: servicesSignedBy(signs),
    marks: new Set(marks.split(' ')),
    introduction: row[10] ?? '',
  };
});

/** A number may name a copy, as in `JS1001-3`. */
export function technicianNumbered(workerNo: string): Technician | undefined {
  // `JS1001-3` is cut to `JS1001` before the search, so a copy resolves to the technician it was
  // made from. An unknown number gives undefined.
  return technicians.find((technician) => technician.workerNo === workerNo.split('-')[0]);
}

/**
 * The order is that of the cycle, starting with the rat, because `signsOf` uses the position.
 */
const zodiac = [...'鼠牛虎兔龙蛇马羊猴鸡狗猪'];
/**
 * One row a month, January first: the constellation in which the month begins, and the day on
 * which the next one takes over.
 */
const constellations = rowsOf(`
摩羯座 | 20
水瓶座 | 19
双鱼座 | 21
白羊座 | 20
金牛座 | 21
双子座 | 22
巨蟹座 | 23
狮子座 | 23
处女座 | 23
天秤座 | 24
天蝎座 | 23
射手座 | 22
`);

/** Told by the date of birth, roughly: the lunar year begins in February here. */
export function signsOf({ born }: Technician) {
  const [year = 0, month = 1, day = 1] = born.split('-').map(Number);
  // Someone born on 1995-01-23 counts as 1994, a year of the dog.
  const lunarYear = month < 2 ? year - 1 : year;
  const [name, firstDayOfNext] = constellations[month - 1] ?? [];
  // Year 4 was a year of the rat, so subtracting 4 puts the rat at remainder 0: 1996 gives 1992 %
  // 12 = 0. For the constellation, 03-18 lies before the 21st and stays 双鱼座. 12-25 is past the
  // 22nd, and `12 % 12` wraps round to January's 摩羯座.
  return {
    chineseZodiacName: zodiac[(lunarYear - 4) % 12],
    constellationName: day < Number(firstDayOfNext) ? name : constellations[month % 12]?.[0],
  };
}
