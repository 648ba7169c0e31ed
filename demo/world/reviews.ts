/*
 * Supplies the material that reviews are put together from: tags, ready-made ratings with their
 * texts, and names to sign with. Both tables are parsed by `rowsOf` at load. The tag codes in a
 * review repeat those of the first table, but nothing checks them, so a renamed code has to change
 * in both. Any sentiment other than `POSITIVE` counts as negative. A review may leave its last two
 * cells empty: `5 | 5 | 5 | |` becomes three ratings of 5, an empty list of tags and undefined
 * content, because `filter(Boolean)` drops the empty string that splitting leaves.
 */
import { rowsOf } from './places.ts';

/** code | label | sentiment */
export const reviewTags = rowsOf(`
PROFESSIONAL | 手法专业 | POSITIVE
ARRIVED_ON_TIME | 准时到达 | POSITIVE
FRIENDLY | 礼貌热情 | POSITIVE
PATIENT | 沟通耐心 | POSITIVE
NEAT | 着装整洁 | POSITIVE
GOOD_VALUE | 物超所值 | POSITIVE
GREAT_EXPERIENCE | 体验很棒 | POSITIVE
INEXPERIENCED_TECHNIQUE | 手法生疏 | NEGATIVE
ARRIVED_LATE | 迟到 | NEGATIVE
POOR_ATTITUDE | 态度不好 | NEGATIVE
UNCOMFORTABLE_PRESSURE | 力度不适 | NEGATIVE
POOR_COMMUNICATION | 沟通不畅 | NEGATIVE
`).map(([code = '', label = '', sentiment]) => ({
  code,
  label,
  sentiment: sentiment === 'POSITIVE' ? ('POSITIVE' as const) : ('NEGATIVE' as const),
}));

/** rating | technique | attitude | tags | text */
export const reviewTexts = rowsOf(`
5 | 5 | 5 | PROFESSIONAL ARRIVED_ON_TIME | 提前五分钟到的，进门先换鞋套。肩膀按完终于能转头了。
5 | 5 | 5 | PATIENT | 第一次预约上门，有点紧张，技师每一步都会先说一声，很安心。
5 | 5 | 4 | PROFESSIONAL | 力道刚刚好，酸但是舒服。右边肩胛骨那个点找得特别准。
5 | 4 | 5 | FRIENDLY NEAT | 自己带了干净的床单和毛巾，走的时候连垃圾都带走了。
5 | 5 | 5 | GREAT_EXPERIENCE | 做到一半就睡着了，醒来发现技师把灯调暗了。
4 | 4 | 5 | FRIENDLY | 整体不错，就是小区不好找，技师打了个电话才进来。
5 | 5 | 5 | GOOD_VALUE | 比楼下店里的还便宜，关键是不用出门。
5 | 5 | 5 | PROFESSIONAL PATIENT | 给妈妈约的，老人家怕疼，全程都在问力度，妈妈夸了好几遍。
5 | 5 | 5 | ARRIVED_ON_TIME | 下大雨也准时到了，衣服都湿了一半，谢谢。
4 | 5 | 4 | PROFESSIONAL | 手法很好，话有点多，下次我会提前说想安静一会儿。
5 | 5 | 5 | |
5 | 5 | 5 | NEAT | 工具一件件摆得很整齐，看着就放心。
5 | 5 | 5 | PROFESSIONAL | 连续加班两周，脖子像石头。做完当晚睡了八个小时。
3 | 3 | 4 | UNCOMFORTABLE_PRESSURE | 力气偏大，第二天有点酸。沟通之后好一些，适合吃得住力的人。
5 | 5 | 5 | FRIENDLY | 跟我家猫相处得也很好，猫全程趴在旁边看。
5 | 4 | 5 | PATIENT GOOD_VALUE | 结束后教了两个拉伸动作，一直在做，确实有用。
5 | 5 | 5 | GREAT_EXPERIENCE | 精油味道很淡，不腻。第二天皮肤还是滑滑的。
4 | 4 | 4 | |
5 | 5 | 5 | PROFESSIONAL ARRIVED_ON_TIME | 跑完半马第二天约的，小腿终于不抽筋了。
2 | 3 | 2 | ARRIVED_LATE POOR_COMMUNICATION | 晚到了二十分钟，没有提前说。手法还可以。
5 | 5 | 5 | PATIENT | 孩子在写作业，技师全程轻声细语，很照顾家里的情况。
5 | 5 | 5 | GREAT_EXPERIENCE | 已经是第四次约了，每次都记得我左边腰不太好。
5 | 5 | 4 | GOOD_VALUE | 用了优惠券很划算，一个半小时一分钟都没少。
4 | 4 | 5 | NEAT | 热水是自己带的恒温壶，细节满分。希望晚上能多开几个时间。
5 | 5 | 5 | PROFESSIONAL | 说我久坐臀肌没力，按的位置和以前去过的地方都不一样，是懂行的。
5 | 5 | 5 | FRIENDLY PATIENT | 聊得很开心，像朋友来家里坐了一会儿。
5 | 5 | 5 | |
5 | 4 | 5 | ARRIVED_ON_TIME | 约的早上八点，居然也准时。做完直接去上班，整个人是轻的。
3 | 3 | 3 | INEXPERIENCED_TECHNIQUE | 态度很好，手法还需要多练练，节奏有点赶。
5 | 5 | 5 | PROFESSIONAL GREAT_EXPERIENCE | 朋友推荐的，确实名不虚传。已经把她推荐给整个办公室了。
`).map(([rating, technique, attitude, tags = '', content]) => ({
  rating: Number(rating),
  techniqueRating: Number(technique),
  serviceRating: Number(attitude),
  tagCodes: tags.split(' ').filter(Boolean),
  content: content || undefined,
}));

/**
 * Split at single spaces, so a name cannot contain one. The list is independent of the texts
 * above: no name belongs to a certain review.
 */
export const reviewers =
  '林女士 陈先生 一只橘猫 Momo 周女士 阿哲 小鱼干 王先生 青团子 郑女士 Leo 夜跑的人 许先生 桃桃 西溪居民 赵女士 大白 沈先生 不加糖 吴女士'.split(
    ' ',
  );
