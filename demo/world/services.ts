/*
 * Builds the service catalogue from a table and lets other tables refer to services by single
 * characters. The parsed rows are kept beside the finished items, and a lookup by sign goes
 * through both by position.
 */
import type { WireOf } from '#api/json/index.ts';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import { rowsOf } from './places.ts';

/**
 * Taken from the API's own model, so the compiler checks the items below against it.
 */
export type ServiceItem = WireOf<typeof ServiceItemModel>;

/** id, also the name of its picture | sign | name | subtitle | minutes | yuan | description */
const table = `
full-body | 全 | 中式全身推拿 | 从头到脚，一次松开 | 90 | 298 | 以推、揉、按、拿为主，依次放松肩颈、背部、腰臀和双腿，力道可以随时沟通。
shoulder-neck | 肩 | 肩颈舒缓 | 久坐、低头的人首选 | 60 | 198 | 重点放松斜方肌和肩胛周围，缓解伏案后的紧绷感，结束后附送颈部拉伸指导。
foot-bath | 足 | 草本足浴 | 热水泡足，再做足底按摩 | 60 | 158 | 技师自带折叠足浴桶和草本包，先泡后按，适合走了一天路的晚上。
aroma-oil | 油 | 芳香精油舒缓 | 甜橙与薰衣草两种香型 | 90 | 368 | 使用植物基础油，手法轻柔连贯。皮肤敏感的客人请提前告知技师。
back | 背 | 背部深层放松 | 逐层放松，不硬按 | 60 | 218 | 用前臂和掌根慢慢深入，适合平时运动较多或背部容易发紧的人。
head | 头 | 头部舒压 | 四十五分钟，安静一会儿 | 45 | 168 | 从太阳穴到后颈的指腹按摩，过程中可以完全不说话。
sleep | 眠 | 助眠放松 | 睡前上门，做完就睡 | 75 | 268 | 灯光调暗，节奏放慢，以头、肩和手臂为主。建议安排在睡前一小时。
hot-stones | 石 | 热石温养 | 玄武岩热石，温而不烫 | 90 | 398 | 热石温度保持在四十五度左右，配合推油手法，秋冬季节尤其舒服。
stretching | 伸 | 运动拉伸 | 跑者和健身爱好者常点 | 60 | 238 | 由技师辅助完成下肢、髋部和肩部拉伸，请穿着宽松的运动服。
moxibustion | 灸 | 艾灸温养 | 自带无烟艾条 | 60 | 188 | 使用无烟艾条和隔热灸盒，结束后协助通风。孕期客人暂不提供此项目。
gua-sha | 刮 | 刮痧舒活 | 牛角板，一客一消毒 | 45 | 158 | 力道由轻到重，过程中会随时询问感受。出痧后四小时内请勿冲凉。
cupping | 罐 | 拔罐放松 | 真空罐，不用明火 | 45 | 148 | 使用真空罐，留罐时间不超过十分钟，结束后请注意保暖。
`;

/**
 * Kept because the items drop the sign. `servicesSignedBy` pairs both lists by index, so neither
 * may be sorted or filtered alone. Its result follows this order: `背伸全` gives full-body, back,
 * stretching.
 */
const rows = rowsOf(table);

/**
 * Yuan become cents: 298 gives 29800.
 */
export const serviceItems: readonly ServiceItem[] = rows.map(
  ([id = '', , name = '', subtitle, minutes, yuan, description]) => ({
    id,
    name,
    subtitle,
    description,
    durationMinutes: Number(minutes),
    priceCents: Number(yuan) * 100,
    coverImageUrl: `/demo/media/services/${id}.webp`,
  }),
);

/** Each service has a sign of one character: "全肩" stands for the first two. */
export const servicesSignedBy = (signs: string) =>
  serviceItems.filter((_, index) => signs.includes(rows[index]?.[1] ?? ''));
