/** A point on the maps, in their own coordinates (GCJ-02). */
export interface Point {
  /**
   * In degrees; `metersBetween` converts to radians itself.
   */
  readonly latitude: number;
  readonly longitude: number;
}

export interface Place extends Point {
  /**
   * Counts the rows of the table from 1, so a row put in the middle shifts the ids of those after
   * it. Add new places at the end if ids must last.
   */
  readonly id: string;
  readonly name: string;
  /**
   * The table uses `poi`, `building` and `streetNumber`.
   */
  readonly kind: string;
  readonly province: string;
  /**
   * The six-digit code of the district with all but its first two digits zeroed: `330105` gives
   * `330000`.
   */
  readonly provinceCode: string;
  readonly city: string;
  /**
   * Keeps four digits of the district's code: `330105` gives `330100`.
   */
  readonly cityCode: string;
  readonly district: string;
  readonly districtCode: string;
  readonly formattedAddress: string;
}

/**
 * Keyed by the district's name alone, so two cities with a district of the same name could not
 * both stand here. The province and city codes are cut from the code in the third cell, which is
 * why only that one is written down.
 */
const districts: Readonly<Record<string, readonly [province: string, city: string, code: string]>> = {
  上城区: ['浙江省', '杭州市', '330102'],
  拱墅区: ['浙江省', '杭州市', '330105'],
  西湖区: ['浙江省', '杭州市', '330106'],
  滨江区: ['浙江省', '杭州市', '330108'],
  萧山区: ['浙江省', '杭州市', '330109'],
  余杭区: ['浙江省', '杭州市', '330110'],
  富阳区: ['浙江省', '杭州市', '330111'],
  临安区: ['浙江省', '杭州市', '330112'],
  临平区: ['浙江省', '杭州市', '330113'],
  钱塘区: ['浙江省', '杭州市', '330114'],
  淳安县: ['浙江省', '杭州市', '330127'],
  海曙区: ['浙江省', '宁波市', '330203'],
  黄浦区: ['上海市', '上海市', '310101'],
  徐汇区: ['上海市', '上海市', '310104'],
  静安区: ['上海市', '上海市', '310106'],
  浦东新区: ['上海市', '上海市', '310115'],
};

/** name | district | street | latitude | longitude | kind */
const table = `
武林广场 | 拱墅区 | 体育场路 | 30.2745 | 120.1637 | poi
西湖文化广场 | 拱墅区 | 中山北路 581 号 | 30.2806 | 120.1652 | poi
朝晖六区 12 幢 | 拱墅区 | 朝晖路 203 号 | 30.2878 | 120.1691 | building
德胜新村 | 拱墅区 | 德胜路 198 号 | 30.2962 | 120.1618 | poi
拱宸桥 | 拱墅区 | 桥弄街 | 30.3189 | 120.1391 | poi
小河直街 | 拱墅区 | 小河路 488 号 | 30.3102 | 120.1374 | poi
运河天地 6 号楼 | 拱墅区 | 金华路 58 号 | 30.3146 | 120.1432 | building
北城新苑 | 拱墅区 | 杭行路 666 号 | 30.3342 | 120.1219 | poi
龙翔桥 | 上城区 | 延安路 | 30.2553 | 120.1645 | poi
湖滨晴雨公寓 2 幢 | 上城区 | 学士路 29 号 | 30.2589 | 120.1608 | building
吴山广场 | 上城区 | 高银街 | 30.2420 | 120.1689 | poi
南宋御街 | 上城区 | 中山中路 | 30.2468 | 120.1722 | poi
城站广场 | 上城区 | 环城东路 1 号 | 30.2448 | 120.1826 | poi
望江家园东园 | 上城区 | 望江东路 226 号 | 30.2341 | 120.1913 | poi
近江新村 8 幢 | 上城区 | 婺江路 102 号 | 30.2301 | 120.2008 | building
市民中心 | 上城区 | 解放东路 18 号 | 30.2462 | 120.2116 | poi
钱江国际时代广场 | 上城区 | 富春路 308 号 | 30.2431 | 120.2079 | poi
采荷人家 | 上城区 | 凯旋路 195 号 | 30.2568 | 120.1974 | poi
火车东站东广场 | 上城区 | 新风路 | 30.2908 | 120.2152 | poi
九堡客运中心 | 上城区 | 德胜东路 3339 号 | 30.3079 | 120.2681 | poi
黄龙体育中心 | 西湖区 | 黄龙路 1 号 | 30.2697 | 120.1298 | poi
玉泉新村 | 西湖区 | 浙大路 38 号 | 30.2641 | 120.1236 | poi
翠苑一区 | 西湖区 | 文一路 88 号 | 30.2889 | 120.1231 | poi
文新家园 5 幢 | 西湖区 | 文二西路 188 号 | 30.2863 | 120.1052 | building
文二西路 210 号 | 西湖区 | 文二西路 210 号 | 30.2866 | 120.1031 | streetNumber
古荡湾新村 | 西湖区 | 天目山路 226 号 | 30.2742 | 120.1102 | poi
西溪湿地周家村入口 | 西湖区 | 天目山路 518 号 | 30.2596 | 120.0712 | poi
蒋村花园如意苑 | 西湖区 | 文一西路 460 号 | 30.2926 | 120.0784 | poi
三墩颐景园 | 西湖区 | 紫金港路 199 号 | 30.3215 | 120.0891 | poi
灵隐白乐桥 | 西湖区 | 灵隐路 18 号 | 30.2432 | 120.1046 | poi
龙井村 | 西湖区 | 龙井路 | 30.2198 | 120.1063 | poi
之江花园 | 西湖区 | 之江路 148 号 | 30.1731 | 120.1174 | poi
转塘象山 | 西湖区 | 转塘街道象山路 | 30.1557 | 120.0772 | poi
星光大道 | 滨江区 | 江南大道 228 号 | 30.2079 | 120.2061 | poi
彩虹城 18 幢 | 滨江区 | 滨盛路 1893 号 | 30.2144 | 120.1921 | building
江汉路口 | 滨江区 | 江汉路 1515 号 | 30.2051 | 120.2183 | poi
奥体博览城 | 滨江区 | 飞虹路 3 号 | 30.2291 | 120.2298 | poi
长河老街 | 滨江区 | 长江路 336 号 | 30.1834 | 120.1879 | poi
白马湖 | 滨江区 | 长江南路 | 30.1641 | 120.2102 | poi
浦沿冠山小区 | 滨江区 | 冠山路 198 号 | 30.1702 | 120.1548 | poi
萧山人民广场 | 萧山区 | 人民路 | 30.1841 | 120.2641 | poi
湘湖景区 | 萧山区 | 湘湖路 | 30.1462 | 120.2192 | poi
杭州南站 | 萧山区 | 站前路 | 30.1722 | 120.2926 | poi
钱江世纪公园 | 萧山区 | 市心北路 | 30.2393 | 120.2459 | poi
萧山机场 | 萧山区 | 空港大道 | 30.2361 | 120.4323 | poi
海创园 3 号楼 | 余杭区 | 文一西路 998 号 | 30.2825 | 120.0183 | building
五常家园 | 余杭区 | 五常大道 165 号 | 30.2558 | 120.0412 | poi
仓前老街 | 余杭区 | 仓前街道 | 30.2982 | 119.9954 | poi
良渚文化村 | 余杭区 | 风情大道 | 30.3641 | 120.0249 | poi
闲林山水 | 余杭区 | 闲林西路 9 号 | 30.2254 | 119.9928 | poi
临平南苑 | 临平区 | 迎宾路 501 号 | 30.4179 | 120.2998 | poi
乔司新城 | 临平区 | 乔莫西路 99 号 | 30.3542 | 120.2831 | poi
下沙高教新村 | 钱塘区 | 学林街 188 号 | 30.3139 | 120.3471 | poi
金沙湖 | 钱塘区 | 金沙大道 97 号 | 30.3094 | 120.3198 | poi
富阳恩波广场 | 富阳区 | 桂花路 | 30.0491 | 119.9582 | poi
临安钱王祠 | 临安区 | 城中街 | 30.2338 | 119.7247 | poi
千岛湖广场 | 淳安县 | 新安大街 | 29.6082 | 119.0421 | poi
天一广场 | 海曙区 | 中山东路 188 号 | 29.8692 | 121.5561 | poi
人民广场 | 黄浦区 | 人民大道 | 31.2302 | 121.4751 | poi
徐家汇公园 | 徐汇区 | 肇嘉浜路 889 号 | 31.1996 | 121.4412 | poi
静安寺 | 静安区 | 南京西路 1686 号 | 31.2236 | 121.4463 | poi
世纪大道 | 浦东新区 | 世纪大道 1200 号 | 31.2289 | 121.5272 | poi
`;

/** Most of them in Hangzhou, where the demo takes place. */
export const places: readonly Place[] = rowsOf(table).map(
  ([name = '', district = '', street = '', latitude, longitude, kind = 'poi'], index) => {
    // A district that is absent from `districts` does not stop the load. Its province and city
    // become empty and its codes shrink to zeros, so add the district there before a place uses
    // it.
    const [province = '', city = '', districtCode = ''] = districts[district] ?? [];
    // Shanghai is its own province, and would otherwise stand twice in the address. 人民广场 gets
    // `上海市黄浦区人民大道`, whereas 武林广场 gets `浙江省杭州市拱墅区体育场路`.
    const region = province === city ? city : province + city;
    return {
      id: `place-${index + 1}`,
      name,
      kind,
      province,
      provinceCode: `${districtCode.slice(0, 2)}0000`,
      city,
      cityCode: `${districtCode.slice(0, 4)}00`,
      district,
      districtCode,
      formattedAddress: `${region}${district}${street}`,
      latitude: Number(latitude),
      longitude: Number(longitude),
    };
  },
);

/**
 * Compares the whole name, and the first match wins. It throws rather than returning undefined, so
 * a misspelt base in the technicians' table shows up as soon as that module loads.
 */
export function placeNamed(name: string): Place {
  const place = places.find((candidate) => candidate.name === name);
  if (!place) throw new Error(`There is no place called ${name}`);
  return place;
}

/** The rows of a table: a line a row, with bars between the cells. */
export function rowsOf(text: string): string[][] {
  // Trimming first removes the line breaks beside the backticks, which would otherwise become rows
  // of their own. Cells stay strings, and an empty one between bars is kept as `''`, so later
  // columns hold their positions. A cell cannot contain a bar, and an empty text still yields one
  // row with one empty cell.
  return text
    .trim()
    .split('\n')
    .map((line) => line.split('|').map((cell) => cell.trim()));
}

/** As the crow flies. */
export function metersBetween(a: Point, b: Point): number {
  // `Math.sin` and `Math.cos` take radians, and the points hold degrees.
  const radians = (degrees: number) => (degrees * Math.PI) / 180;
  // The haversine formula: the square of half the straight chord between both points on a sphere
  // of radius 1. The cosines narrow the difference in longitude, because meridians draw together
  // towards the poles.
  const halfChord =
    Math.sin(radians(b.latitude - a.latitude) / 2) ** 2 +
    Math.cos(radians(a.latitude)) *
      Math.cos(radians(b.latitude)) *
      Math.sin(radians(b.longitude - a.longitude) / 2) ** 2;
  // Twice the Earth's mean radius of 6,371 km, as the formula needs. One degree of latitude comes
  // to 111,195 meters, and equal points give 0. Whole meters are enough for `placesAround` to sort
  // by.
  return Math.round(12_742_000 * Math.asin(Math.sqrt(halfChord)));
}

/** Places around a point with their distance, the nearest first. */
export const placesAround = (point: Point) =>
  places
    .map((place) => ({ ...place, distanceMeters: metersBetween(point, place) }))
    .sort((one, other) => one.distanceMeters - other.distanceMeters);
