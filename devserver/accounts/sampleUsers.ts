/*
 * Fills the users table with demo accounts from a fixed list, all sharing one ready-made password
 * hash. A person's place in the list decides the id, and from it the username, mobile number and
 * picture.
 */
import type { Service } from '../Service';

/** "demo1234", hashed once: hashing it for every account would make each reset slow. */
const passwordHash =
  '6c0211814c01c8517d1ab16cb5b5316f:18e9f91a60edcfc240db58e035bf2dc8a6388e638ea1627405cabf0b396cb0c0';

/**
 * The order matters: the first entry becomes id 1, demo1 and picture 1, so moving an entry gives
 * that person another picture.
 */
const people: [nickname: string, sex: number, vemoId: string, sign: string][] = [
  ['林小满', 2, 'xiaoman_lin', '小满胜万全 🌾'],
  ['陈屿', 1, 'chenyu_island', '在海边等一场日出'],
  ['苏晚晴', 2, 'wanqing_su', '今天也要好好吃饭'],
  ['周牧野', 1, 'muye_zhou', '山野有雾，跑步有风 🏃'],
  ['顾南枝', 2, 'nanzhi_gu', '花店周一休息'],
  ['江川', 1, 'river_jiang', '代码写完就去钓鱼'],
  ['沈知夏', 2, 'zhixia_shen', '西瓜要挖中间那一勺 🍉'],
  ['老王修车', 1, 'wang_garage', '24 小时道路救援，电话常开'],
  ['何以棠', 2, 'yitang_he', '记录生活的碎片'],
  ['唐果果', 2, 'guoguo_tang', '甜度刚刚好 🍬'],
  ['许青山', 1, 'qingshan_xu', '我见青山多妩媚'],
  ['白露', 2, 'bailu_0908', ''],
  // From here on without a picture of their own.
  ['Ada', 2, 'zr20240613', 'Hello, world'],
  ['7号小厨', 1, 'zr20240614', '今日例汤：番茄牛腩'],
  ['🌙晚安', 0, 'zr20240615', ''],
  ['欧阳夏', 2, 'zr20240616', ''],
  ['乔一', 1, 'zr20240617', ''],
  ['魏来', 1, 'zr20240618', '未来可期'],
  ['陆远', 1, 'zr20240619', ''],
];
/**
 * Ids 1 to 12 link to a picture file; from 13 on the address is empty.
 */
const pictures = 12;

export function sampleUsers(service: Service): void {
  people.forEach(([nickname, sex, vemoId, sign], index) => {
    const id = index + 1;
    // The values have no column names beside them, so they must follow the column order of the
    // users table.
    service.db.run('INSERT INTO users VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)', [
      id,
      `demo${id}`,
      nickname,
      id <= pictures ? `/api/static/avatars/${id}.webp` : '',
      sex,
      String(13_800_000_000 + id),
      sign,
      vemoId,
      passwordHash,
      service.timestamp(),
    ]);
  });
}
