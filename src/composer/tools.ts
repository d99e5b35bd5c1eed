import type { FeatureFlags } from '@/session';
import {
  CameraIcon,
  CardIcon,
  FolderIcon,
  HistoryIcon,
  type IconView,
  ImageIcon,
  LocationIcon,
  MassSendIcon,
  PhoneIcon,
  RedPacketIcon,
  StarIcon,
  TransferIcon,
  VideoIcon,
} from '@/ui';
import type { ComposerHost } from './ComposerHost';
import type { ComposerStore } from './ComposerStore';

type ChatKind = 'private' | 'group' | 'self';

interface Tool {
  label: string;
  icon: IconView;
  /** Its switch hides or blocks the tool. */
  feature?: string;
  /** More switches that may only block. The first that does so tells why. */
  gates?: readonly string[];
  chats?: readonly ChatKind[];
}

/** In the order of the panel. */
const catalogue = {
  album: { label: '相册', icon: ImageIcon, feature: 'chat_tool_album' },
  camera: { label: '拍摄', icon: CameraIcon, feature: 'chat_tool_camera' },
  file: { label: '文件', icon: FolderIcon, feature: 'chat_tool_file' },
  location: { label: '位置', icon: LocationIcon, feature: 'chat_tool_location' },
  redPacket: {
    label: '红包',
    icon: RedPacketIcon,
    feature: 'chat_tool_red_packet',
    chats: ['private', 'group'],
  },
  transfer: { label: '转账', icon: TransferIcon, feature: 'chat_tool_transfer', chats: ['private'] },
  voiceCall: { label: '语音通话', icon: PhoneIcon, feature: 'chat_tool_voice_call', chats: ['private'] },
  videoCall: { label: '视频通话', icon: VideoIcon, feature: 'chat_tool_video_call', chats: ['private'] },
  groupNotice: { label: '群公告', icon: MassSendIcon, feature: 'chat_tool_group_notice', chats: ['group'] },
  card: { label: '名片', icon: CardIcon, feature: 'chat_tool_card' },
  favorite: { label: '收藏', icon: StarIcon, gates: ['msg_favorite', 'me_favorites'] },
  chatHistory: {
    label: '聊天记录',
    icon: HistoryIcon,
    feature: 'chat_tool_chat_history',
    gates: ['msg_forward', 'msg_multi'],
  },
} satisfies Record<string, Tool>;

type Run = (composer: ComposerStore) => unknown;
export type ToolRuns = Partial<Record<keyof typeof catalogue, Run>>;

const tools = new Map<string, Tool>(Object.entries(catalogue));
const registered: Partial<Record<string, Run>> = {};

/** A tool of the catalogue appears once the room that carries it out has registered it. */
export function registerTools(runs: ToolRuns): void {
  Object.assign(registered, runs);
}

/** A tool that the catalogue doesn't know stands behind the others. */
export function addTool(id: string, { run, ...tool }: Tool & { run: Run }): void {
  tools.set(id, tool);
  registered[id] = run;
}

interface OfferedTool extends Pick<Tool, 'label' | 'icon'> {
  id: string;
  /** Says why not when a switch blocks the tool. */
  run(composer: ComposerStore): void;
}

/** What the panel of this chat shows. `runs` are tools that only the page around the composer can carry out. */
export function toolsFor(
  host: Pick<ComposerHost, 'isGroup' | 'isSelfLike'>,
  features: Pick<FeatureFlags, 'allow' | 'visible' | 'enabled'>,
  runs: Partial<Record<string, Run>> = {},
): OfferedTool[] {
  const kind = host.isGroup ? 'group' : host.isSelfLike ? 'self' : 'private';
  return [...tools].flatMap(([id, tool]) => {
    const { label, icon, feature, gates = [], chats } = tool;
    const carryOut = runs[id] ?? registered[id];
    if (!carryOut || (chats && !chats.includes(kind)) || !isVisible(id, tool, features)) return [];
    const run = (composer: ComposerStore) => {
      const asked = feature ? [feature, ...gates] : gates.filter((key) => features.visible(key));
      if (asked.every((key) => features.allow(key))) void carryOut(composer);
    };
    return { id, label, icon, run };
  });
}

function isVisible(
  id: string,
  { feature, gates = [] }: Tool,
  features: Pick<FeatureFlags, 'visible'>,
): boolean {
  if (!feature) return gates.length === 0 || gates.some((key) => features.visible(key));
  return features.visible(feature) && (id !== 'chatHistory' || features.visible('msg_forward'));
}
