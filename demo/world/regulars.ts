import { rowsOf } from './places.ts';

/** name | photo | phone | place | doorplate | services */
const table = `
许珊珊 | her-01 | 13700000011 | 黄龙体育中心 | 世贸丽晶城 3 幢 902 室 | shoulder-neck full-body
陈立群 | him-01 | 13700000012 | 古荡湾新村 | 8 幢 2 单元 301 室 | back
吴佩芳 | her-02 | 13700000013 | 翠苑一区 | 24 幢 4 单元 602 室 | sleep head
郭明远 | him-02 | 13700000014 | 西湖文化广场 | 环球中心 21 楼 | shoulder-neck
钟意 | her-03 | 13700000015 | 玉泉新村 | 5 幢 1 单元 202 室 | foot-bath full-body
蒋文婷 | her-04 | 13700000016 | 文新家园 5 幢 | 1 单元 701 室 | sleep
`;

/** Customers who have the same technician come again and again. */
export const regulars = rowsOf(table).map(
  ([name = '', photo = '', phone = '', place = '', doorplate = '', services = '']) => ({
    name,
    photoUrl: `/demo/media/faces/${photo}.webp`,
    phone,
    place,
    doorplate,
    services: services.split(' '),
  }),
);
