/*
 * Turns compact one-line scripts into chat histories that are ready before the demo needs them.
 * Both the table of stories and the shorter list for regular customers pass through `linesOf`, so
 * they obey the same marks. The work is done once, when the module loads.
 */
import { rowsOf } from './places.ts';

/** What a customer and her technicians have written: `<` is the technician, `>` the customer. */
const table = `
顾清和 | 25 | >你好，周六上午十点有空吗？ <有的，十点到十一点半都可以。你是想做肩颈还是全身？ >肩颈，最近改稿改得抬不起头 <那我带上热敷包，先热十分钟再按。
方宛秋 | 190 | <昨天泡脚的草本包还剩两份，放在鞋柜上了，记得用。 >看到啦，谢谢！
陈屿 | 420 | >跑完半马小腿硬得像石头 <今天先别按，冰敷二十分钟，多喝水。明天下午我过来做放松。 >好，听你的
许明微 | 1500 | <周日的单我提前十分钟到楼下，可以吗？ >可以，直接按 1203
江晚晴 | 1560 | >头部舒压做完睡了九个小时，谢谢你 <这就对了。睡前少看手机，效果能多留几天。
苏砚青 | 2900 | >膝盖能刮痧吗？ <膝盖附近皮薄，不建议刮。可以用艾灸，温和一些。
乔一诺 | 3100 | <路上堵车，预计晚八分钟，先和你说一声。 >没事，慢慢来 <到啦，在电梯口。
何简 | 4400 | >拉伸那个动作叫什么来着 <鸽子式。每边三十秒，别憋气。
韩静姝 | 5900 | <这周在进修，周末才接单，抱歉。 >好的，周末再约
周牧之 | 7300 | >手麻也可以按吗？ <手麻先去医院看一下颈椎，拍了片子我再帮你放松，这样稳妥。
温书意 | 8800 | <上次说的人体工学椅，链接找不到了，型号是 M3。 >收到！
罗小满 | 10200 | >小满姐，五楼没电梯哦 <没关系，足浴桶很轻的。
程乐瑶 | 12000 | <精油有甜橙和薰衣草，你选哪个？ >薰衣草吧 <好嘞
宋禾 | 13600 | <老家的青团到了，周三给你带两个。 >太客气了！
阮青禾 | 15500 | >过江的单也接吗？ <接的，车费按里程，下单页能看到。
白云舒 | 18000 | >热石会烫吗 <四十五度左右，先放手心试，你说可以再上背。
章伯庸 | 20500 | <姑娘，你这腰是坐出来的。一小时起来走两分钟。 >记住了，章师傅
傅南乔 | 23000 | >打球扭到脚踝了 <先冰敷抬高，四十八小时内不按。
陆采薇 | 29000 | <灯我关好了，门也带上了。晚安。 >晚安，辛苦啦
丁浩然 | 33000 | <您第三次的记录我整理好了：右肩比左肩松得慢，平时换边背包试试。 >好细心
蓝彩云 | 38000 | >泡脚的方子能发我吗 <艾叶、生姜、红花，各一小把，水开后煮十分钟。
孟识君 | 43000 | <画展的票我多一张，周五要不要？ >周五加班，下次！
余佳期 | 50000 | >想和闺蜜一起做，可以两个人吗 <可以，我带搭档过来，同时开始。
`;

export interface ChatStory {
  /**
   * A name, copied from the table without a lookup.
   */
  readonly technician: string;
  /** When the last line was written. */
  readonly minutesAgo: number;
  readonly lines: readonly { readonly byTechnician: boolean; readonly text: string }[];
}

export const chatStories: readonly ChatStory[] = rowsOf(table).map(
  ([technician = '', minutes, text = '']) => ({
    technician,
    minutesAgo: Number(minutes),
    lines: linesOf(text),
  }),
);

/** What regular customers have written to their technician. */
export const customerLines = [
  '>上次按完舒服多了，这周四晚上还有空吗？ <有的，八点以后都可以。',
  '>这周出差，下周一再约你 <好的，一路平安。记得每小时活动一下肩膀。',
  '>我妈妈也想试试，她六十五了可以吗？ <可以的，我会轻一些，先问清楚有没有高血压。',
  '>今天力道刚刚好 <记下了，下次还是这个力道。',
  '>足浴的草本包是哪家的，好香 <自己配的，艾叶和干姜多一点。下次给你留两包。',
  '>昨晚一觉到天亮！ <太好了，这周再做一次会更稳。',
].map(linesOf);

/**
 * Has to stay a function declaration: the constants above call it while the module loads, and a
 * `const` here would not be initialised yet.
 */
function linesOf(text: string) {
  // The lookahead splits at a space only if a mark follows, and leaves the mark on its line.
  // `>没事，慢慢来 <到啦，在电梯口。` gives the customer's line, then the technician's, while the space in `按
  // 1203` stays.
  return text.split(/ (?=[<>])/).map((line) => ({ byTechnician: line.startsWith('<'), text: line.slice(1) }));
}
