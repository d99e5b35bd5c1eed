/*
 * Builds by hand the provinces that ChinaRegions appends to the loaded tree, in the same four
 * levels down to the fill-in streets.
 */
import { node, type RegionNode, streetFillIns } from './RegionNode';

/**
 * Exactly one space parts two districts; a second would make a district with an empty name. Their
 * streets aren't listed, so all share the fill-ins.
 */
function city(name: string, districts: string): RegionNode {
  return node(
    name,
    districts.split(' ').map((district) => node(district, streetFillIns)),
  );
}

/** The regions that the tree of the mainland leaves out. */
export const extraRegions: readonly RegionNode[] = [
  node('香港特别行政区', [
    city(
      '香港特别行政区',
      '中西区 湾仔区 东区 南区 油尖旺区 深水埗区 九龙城区 黄大仙区 观塘区 荃湾区 屯门区 元朗区 北区 大埔区 沙田区 西贡区 葵青区 离岛区',
    ),
  ]),
  node('澳门特别行政区', [
    city(
      '澳门特别行政区',
      '花地玛堂区 圣安多尼堂区 大堂区 望德堂区 风顺堂区 嘉模堂区 路凼填海区 圣方济各堂区',
    ),
  ]),
  node('台湾省', [
    city('台北市', '中正区 大同区 中山区 松山区 大安区 万华区 信义区 士林区 北投区 内湖区 南港区 文山区'),
    city('新北市', '板桥区 三重区 中和区 永和区 新庄区 新店区 树林区 莺歌区 三峡区 淡水区 汐止区 瑞芳区'),
    city('桃园市', '桃园区 中坜区 平镇区 八德区 杨梅区 芦竹区 大溪区'),
    city('台中市', '中区 东区 南区 西区 北区 西屯区 南屯区 北屯区'),
    city('台南市', '中西区 东区 南区 北区 安平区 安南区'),
    city('高雄市', '新兴区 前金区 苓雅区 盐埕区 鼓山区 旗津区 前镇区 三民区'),
  ]),
];
