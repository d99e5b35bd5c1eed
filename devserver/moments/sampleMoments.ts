/*
 * Fills the database with moments, likes, comments, reactions, notices and covers to try things
 * out with. `sampleMoments` adds each sample once, and `fillMoments` repeats some of them for
 * volume. Both insert the oldest first, because the feed sorts by id and ids must therefore rise
 * with time. `addSample` writes one moment with all that belongs to it, and uses `addNotice`
 * instead of `notify`, so nothing is pushed and the times can lie in the past.
 */
import { row } from '../query';
import type { Service } from '../Service';
import { addNotice } from './notices';

const minuteMs = 60_000;

interface Sample {
  by: number;
  /**
   * Fractions are fine: 0.4 is 24 minutes.
   */
  hoursAgo: number;
  text?: string;
  /**
   * Names separated by spaces, each turned into an address by `path`: "flowers cat" gives two
   * pictures.
   */
  pictures?: string;
  location?: string;
  /**
   * In the order in which they came. The author must not be among them, since a like here always
   * makes a notice, and nobody may occur twice, since the table's key forbids it.
   */
  likes?: readonly number[];
  /** Who says what, with the number of the comment that it answers (from 1), and who reacts to it how. */
  comments?: readonly [by: number, text: string, answers?: number, reactions?: Record<string, number[]>][];
}

/** Newest first. */
const samples: Sample[] = [
  {
    by: 2,
    hoursAgo: 0.4,
    text: '等到了！五点十七分，海面像被点燃一样 🌅',
    pictures: 'sunrise',
    location: '东极岛',
    likes: [3, 4, 7, 9],
    comments: [
      [3, '早起的人有日出看[鼓掌]', 0, { '❤️': [2, 7], '👍': [1] }],
      [2, '下次叫上你，四点集合', 1],
      [3, '四点……那还是看照片吧', 2, { '😂': [1, 2, 4, 7] }],
      [4, '求原图当壁纸'],
    ],
  },
  {
    by: 5,
    hoursAgo: 1.6,
    text: '今日花束：芍药、洋甘菊和一点点尤加利。\n周末预订请提前一天～',
    pictures: 'flowers cat',
    likes: [1, 3, 9],
    comments: [[9, '窗台上那位是店长吗', 0, { '😂': [5] }]],
  },
  {
    by: 1,
    hoursAgo: 3.2,
    text: '收工，露营去 ⛺️',
    pictures: 'camp sunrise city',
    location: '云顶山营地',
    likes: [2, 3, 4, 6, 7],
    comments: [
      [4, '帐篷搭得比上次快多了'],
      [1, '那当然，练过的', 1],
      [6, '带鱼竿了吗？'],
    ],
  },
  { by: 4, hoursAgo: 5, text: '晨跑 12 公里，配速 5 分 10 秒。山里的雾还没散，很安静。', likes: [1, 2] },
  {
    by: 3,
    hoursAgo: 8,
    text: '冷天就该吃这个！',
    pictures: 'hotpot',
    likes: [1, 2, 5, 6, 7, 8, 9],
    comments: [
      [7, '毛肚七上八下，记住了吗'],
      [3, '记住了，筷子没停过', 1],
      [8, '修完这台车就来'],
    ],
  },
  {
    by: 7,
    hoursAgo: 26,
    text: '翻相册翻出来的一年，九张刚刚好。',
    pictures: 'sunrise hotpot cat city camp lesson flowers chart sunrise',
    likes: [1, 2, 3, 4, 5, 6, 9],
    comments: [[1, '第三张是我家猫！', 0, { '❤️': [7] }]],
  },
  { by: 6, hoursAgo: 30, text: '上线顺利，没有回滚。钓鱼去了，勿扰。', pictures: 'chart', likes: [1, 4] },
  { by: 8, hoursAgo: 49, text: '降温了，大家记得检查防冻液和胎压。电话常开。', likes: [1, 2, 3, 5] },
  {
    by: 9,
    hoursAgo: 53,
    text: '摄影课第三讲，终于搞懂了逆光要怎么测光 [机智]',
    pictures: 'lesson city cat flowers',
    likes: [1, 5],
    comments: [[5, '下次来花店练练手呀']],
  },
  { by: 1, hoursAgo: 76, text: '它看雨，我看它。', pictures: 'cat', likes: [3, 5, 7, 9] },
  { by: 2, hoursAgo: 98, pictures: 'city', location: '外滩', likes: [4] },
  { by: 5, hoursAgo: 150, text: '花店周一休息。\n—— 店主和猫' },
  {
    by: 4,
    hoursAgo: 24 * 12,
    text: '路线整理好了，想走的报名，名额六个。',
    pictures: 'camp sunrise',
    likes: [1, 2, 6],
  },
  { by: 10, hoursAgo: 6, text: '新口味糖纸设计定稿啦 🍬', pictures: 'flowers', likes: [2, 12] },
  { by: 12, hoursAgo: 40, text: '白露为霜。', pictures: 'sunrise camp', likes: [10, 11] },
];

const path = (name: string) => `/api/static/samples/${name}.jpg`;

export function sampleMoments(service: Service): void {
  // Sorts a copy, because `sort` works in place and `fillMoments` picks from `samples` by
  // position.
  for (const sample of [...samples].sort((a, b) => b.hoursAgo - a.hoursAgo)) addSample(service, sample);
  for (const [uid, cover] of [
    [1, 'camp'],
    [2, 'sunrise'],
    [5, 'flowers'],
  ] as const) {
    service.db.run('INSERT OR REPLACE INTO moment_covers VALUES (?, ?)', [uid, path(cover)]);
  }
}

/** As many moments as a busy year brings, to see how much the feed can bear. */
export function fillMoments(service: Service, count: number): void {
  // A single transaction spares SQLite a commit for every row.
  service.transaction(() => {
    // Counts down so that the oldest comes first: with a count of 120, the first moment is two
    // hours old and the last one minute.
    for (let at = count; at > 0; at--) {
      // Takes turns among the first twelve samples; `at / 60` hours are `at` minutes, so the
      // moments lie a minute apart.
      addSample(service, { ...samples[at % 12]!, hoursAgo: at / 60 });
    }
  });
}

function addSample(
  service: Service,
  { by, hoursAgo, text = '', pictures = '', location = '', likes = [], comments = [] }: Sample,
): void {
  const { db } = service;
  let at = service.now() - hoursAgo * 60 * minuteMs;
  /** What happened to a moment came within minutes of each other, and never later than now. */
  const next = () => {
    // Each step takes at most 7 minutes and at most a third of the time left. For a moment 24
    // minutes old the first step is 7 minutes, leaving 17, and the second about 5.7, so the
    // present is approached but not passed.
    at += Math.min(7 * minuteMs, (service.now() - at) / 3);
    return new Date(at).toISOString();
  };
  const { id: momentId } = row<{ id: number }>(
    db,
    'INSERT INTO moments (uid, content, images, location, created_at) VALUES (?, ?, ?, ?, ?) RETURNING id',
    [
      by,
      text,
      JSON.stringify(pictures.split(' ').filter(Boolean).map(path)),
      location,
      new Date(at).toISOString(),
    ],
  )!;
  // What happened to moments older than a day counts as read, so the unread count starts with
  // recent ones.
  const isRead = hoursAgo > 24;
  for (const uid of likes) {
    const createdAt = next();
    db.run('INSERT INTO moment_likes VALUES (?, ?, ?)', [momentId, uid, createdAt]);
    addNotice(service, { to: by, actor: uid, momentId, commentId: 0, at: createdAt, isRead });
  }
  const ids: { id: number; uid: number }[] = [];
  for (const [uid, content, answers = 0, reactions = {}] of comments) {
    // `answers` counts from 1, so 2 means `ids[1]`. The default 0 looks up `ids[-1]`, which is
    // undefined and makes a comment that answers nobody. Only comments further up the list can be
    // answered.
    const answered = ids[answers - 1];
    const createdAt = next();
    const { id } = row<{ id: number }>(
      db,
      `INSERT INTO moment_comments (moment_id, uid, content, reply_to_uid, reply_to_comment_id, created_at)
       VALUES (?, ?, ?, ?, ?, ?) RETURNING id`,
      [momentId, uid, content, answered?.uid ?? 0, answered?.id ?? 0, createdAt],
    )!;
    ids.push({ id, uid });
    // The notice goes to the moment's author, even when the comment answers somebody else.
    if (uid !== by)
      addNotice(service, { to: by, actor: uid, momentId, commentId: id, at: createdAt, isRead });
    // The key of the table is comment and person, so one person can stand under one emoji per
    // comment.
    for (const [emoji, people] of Object.entries(reactions)) {
      for (const person of people)
        db.run('INSERT INTO moment_reactions VALUES (?, ?, ?)', [id, person, emoji]);
    }
  }
}
