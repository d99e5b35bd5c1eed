import { AppConfig } from '@/service';

/** The table of the classic emoji. Its order is the order of every picker. */
const categories = {
  face: `微笑 撇嘴 色 发呆 得意 流泪 害羞 闭嘴 睡 大哭 尴尬 发怒 调皮 呲牙 惊讶 难过 囧 抓狂 吐 偷笑 愉快 白眼 傲慢 困 惊恐 憨笑
    悠闲 咒骂 疑问 嘘 晕 衰 骷髅 敲打 再见 擦汗 抠鼻 鼓掌 坏笑 右哼哼 鄙视 委屈 快哭了 阴险 亲亲 可怜 笑脸 生病 脸红 破涕为笑 恐惧
    失望 无语 嘿哈 捂脸 机智 皱眉 耶 吃瓜 加油 汗 天啊 Emm 社会社会 旺柴 好的 打脸 哇 翻白眼 666 让我看看 叹气 苦涩 裂开 奸笑`,
  gesture: '握手 胜利 抱拳 勾引 拳头 OK 合十 强 拥抱 弱',
  animal: '猪头 跳跳 发抖 转圈',
  blessing: '庆祝 礼物 红包 發 福 烟花 爆竹',
  other: '嘴唇 爱心 心碎 啤酒 咖啡 蛋糕 凋谢 菜刀 炸弹 便便 太阳 月亮 玫瑰',
};

/** A classic emoji. In any text it is written as its token, "[" + name + "]". */
export class ParleyEmojiDef {
  constructor(
    readonly name: string,
    /** Of its picture: "assets/", the category, "/", the name and ".png". */
    readonly path: string,
  ) {}

  get token(): string {
    return `[${this.name}]`;
  }

  get networkUrl(): string {
    const path = encodePath(this.path.replace('assets/', ''));
    return `${AppConfig.apiBase}/api/static/parley_emoji/${path}?v=2`;
  }

  /** Where else the picture may be had; empty when the build names no such host. */
  get cdnFallbackUrl(): string {
    const base: string = import.meta.env.VITE_EMOJI_CDN ?? '';
    return base && base + encodePath(this.path);
  }
}

interface EmojiRun {
  emoji?: ParleyEmojiDef;
  text: string;
}

interface EmojiHit {
  def: ParleyEmojiDef;
  /** Of the "[". */
  start: number;
  /** Just after the "]". */
  end: number;
}

const all: readonly ParleyEmojiDef[] = Object.entries(categories).flatMap(([category, names]) =>
  names.split(/\s+/).map((name) => new ParleyEmojiDef(name, `assets/${category}/${name}.png`)),
);
const definitions = new Map(all.map((emoji) => [emoji.name, emoji]));
const tokenPattern = new RegExp(`\\[(${all.map(({ name }) => name).join('|')})\\]`, 'g');

export const ParleyEmojiCatalog = {
  all,

  byName(name: string): ParleyEmojiDef | undefined {
    return definitions.get(name);
  },

  /**
   * The whole text in runs. Brackets around anything but a name are taken whole, so a token inside them stays
   * text here, whereas `findTokenHits` finds it.
   */
  splitText(text: string): EmojiRun[] {
    const pieces = text.match(/[^[]+|\[[^\]]*\]?/g) ?? [];
    return pieces.map((piece) => {
      const emoji = definitions.get(/^\[(.*)\]$/s.exec(piece)?.[1] ?? '');
      return emoji ? { emoji, text: piece } : { text: piece };
    });
  },

  findTokenHits(text: string): EmojiHit[] {
    return Array.from(text.matchAll(tokenPattern), ({ 0: token, 1: name, index }) => ({
      def: definitions.get(name!)!,
      start: index,
      end: index + token.length,
    }));
  },
};

function encodePath(path: string): string {
  return path.split('/').map(encodeURIComponent).join('/');
}
