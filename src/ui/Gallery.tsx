/*
 * Lays out the shared controls with made-up content, one section for each kind. State lives in the
 * section that needs it, so trying one control leaves the others alone; only the theme is applied
 * from the top. Menus, pickers and dialogs are opened by a call that resolves to the user's
 * choice, and the handlers mostly just report that choice in a toast. No real chat, account or
 * setting is behind any of the rows.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { sleep, systemClock } from '@/base';
import { AppBar, AppBarButton } from './AppBar';
import { GroupAvatar, VemoAvatar } from './avatar/Avatar';
import { FileTransferAvatar, MassSendAvatar, TamsaPayAvatar } from './avatar/specialAvatars';
import { Button } from './Button';
import { VemoFlipUnreadBadge } from './badge/FlipUnreadBadge';
import { UnreadBadge, VemoCellGroup, VemoEmpty } from './basics';
import { CertWatermarkOverlay } from './brand/CertWatermarkOverlay';
import { VemoHomeGlassRow } from './brand/HomeGlass';
import { LoginBubbleBackground } from './brand/LoginBubbleBackground';
import { AppLogo } from './brand/pictures';
import { VemoChatTabIcon, VemoContactsTabIcon, VemoDiscoverTabIcon, VemoMeTabIcon } from './brand/tabIcons';
import css from './Gallery.module.css';
import * as icons from './icons';
import { VemoPlusMenu } from './menu/PlusMenu';
import { showVemoPopupMenu } from './menu/PopupMenu';
import { Page } from './Page';
import { VemoMaterialDateTimePicker } from './picker/VemoMaterialDateTimePicker';
import { VemoStyledQr } from './qr/StyledQr';
import { VemoPullRefresh, VemoRefreshDots } from './refresh/PullRefresh';
import { SearchBar } from './SearchBar';
import {
  VemoSettingsGroup,
  VemoSettingsNavTile,
  VemoSettingsSectionLabel,
  VemoSettingsSwitchTile,
} from './settings/settings';
import { VemoShareSheet } from './share/ShareSheet';
import { showVemoConfirmDialog } from './showVemoConfirmDialog';
import { applyTheme } from './Theme';
import { TimeFmt } from './TimeFmt';
import type { PressPoint } from './useLongPress';
import { VemoToast } from './VemoToast';

/** All shared controls on one page, to look at in both themes. */
export default function Gallery() {
  // The menu needs the button's element to place itself, so this is read when the button is
  // pressed, not while rendering.
  const plus = useRef<HTMLButtonElement>(null);
  // Starts from the theme the document already has, so opening the page changes nothing. It is
  // read just once: a theme changed elsewhere later is not noticed here.
  const [isDark, setDark] = useState(document.documentElement.dataset.theme === 'dark');
  useEffect(() => applyTheme(isDark ? 'dark' : 'light'), [isDark]);

  const openPlusMenu = async () => {
    const id = await VemoPlusMenu.show({
      anchor: plus.current,
      items: [
        { id: 'group', label: '发起群聊', icon: icons.GroupChatIcon },
        { id: 'friend', label: '添加朋友', icon: icons.AddFriendIcon },
        { id: 'scan', label: '扫一扫', icon: icons.ScanIcon },
      ],
    });
    // Without an id nothing was chosen, and no toast appears.
    if (id) VemoToast.show(`选择了 ${id}`);
  };

  return (
    <Page
      title="控件一览"
      actions={
        <>
          <AppBarButton aria-label="切换深浅色" onClick={() => setDark(!isDark)}>
            <icons.EyeIcon />
          </AppBarButton>
          <AppBarButton ref={plus} aria-label="更多操作" onClick={openPlusMenu}>
            <icons.PlusCircleIcon />
          </AppBarButton>
        </>
      }
    >
      <Conversations />
      <Avatars />
      <Badges />
      <Searching />
      <Settings />
      <Dialogs />
      <Brand />
      <Icons />
    </Page>
  );
}

/**
 * Gives each group of controls the same heading, taken from the settings pages.
 */
function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <VemoSettingsSectionLabel text={title} />
      {children}
    </section>
  );
}

/**
 * What a sample conversation shows. The optional fields may be left out: a missing `unread` counts
 * as 0, a missing flag as false.
 */
interface Row {
  id: string;
  avatar: ReactNode;
  title: string;
  preview: string;
  /**
   * An age instead of a date, so that the samples look equally recent whenever the page is opened.
   */
  minutesAgo: number;
  unread?: number;
  /**
   * Adds the crossed-out bell and turns the unread count into a dot.
   */
  isMuted?: boolean;
  /**
   * Changes the background only; the row's place comes from its position in the list.
   */
  isPinned?: boolean;
}

/**
 * Shown in this order. The ages run from 3 minutes over 26 hours (`60 * 26`) to 9 days (`60 * 24 *
 * 9`), to give the time format different cases, and the unread counts include one of three digits.
 */
const firstRows: Row[] = [
  {
    id: 'files',
    avatar: <FileTransferAvatar size={48} />,
    title: '文件传输助手',
    preview: '[文件] 第三季度预算-终稿.xlsx',
    minutesAgo: 3,
    isPinned: true,
  },
  {
    id: 'lin',
    avatar: <VemoAvatar name="林小满" avatar="" size={48} />,
    title: '林小满',
    preview: '明天下午三点，老地方见？我带上那本书',
    minutesAgo: 12,
    unread: 2,
  },
  {
    id: 'hike',
    avatar: <GroupAvatar name="周末徒步小分队" avatar="" size={48} />,
    title: '周末徒步小分队',
    preview: '陈屿：路线图发群里了，大家看一下集合时间',
    minutesAgo: 95,
    unread: 128,
  },
  {
    id: 'pay',
    avatar: <TamsaPayAvatar size={48} />,
    title: '澜朵支付',
    preview: '已支付¥36.50',
    minutesAgo: 60 * 26,
  },
  {
    id: 'family',
    avatar: <GroupAvatar name="相亲相爱一家人" avatar="" size={48} />,
    title: '相亲相爱一家人',
    preview: '妈妈：[图片]',
    minutesAgo: 60 * 24 * 9,
    unread: 6,
    isMuted: true,
  },
];

function Conversations() {
  // Begins with the constant rows and replaces changed ones by copies, so `firstRows` itself stays
  // as it is and a new visit starts afresh.
  const [rows, setRows] = useState(firstRows);
  // The id of the row whose menu is open, or an empty text when there is none.
  const [pressed, setPressed] = useState('');
  // Works on the latest rows rather than on those of the render that made this function. That
  // matters because `openMenu` calls it after waiting, when other rows may have changed.
  const change = (id: string, unread: number) =>
    setRows((all) => all.map((row) => (row.id === id ? { ...row, unread } : row)));

  // Keeps the row highlighted for as long as its menu is open, so that it is clear what the menu
  // belongs to.
  const openMenu = async (row: Row, { x, y, rect }: PressPoint) => {
    setPressed(row.id);
    const id = await showVemoPopupMenu({
      actions: [
        { id: 'unread', label: row.unread ? '标为已读' : '标为未读' },
        { id: 'pin', label: '置顶该聊天' },
        { id: 'delete', label: '删除该聊天', destructive: true },
      ],
      anchorRect: rect,
      globalPosition: { x, y },
    });
    setPressed('');
    // `row` is still the one from the moment of the long press, so the result fits the label that
    // was offered: 2 unread become 0, and 0 becomes 1.
    if (id === 'unread') change(row.id, row.unread ? 0 : 1);
  };

  return (
    <Section title="会话列表：下拉刷新，长按打开菜单，点按增加未读">
      <div className={css.list}>
        <VemoPullRefresh onRefresh={() => sleep(systemClock, 1500)}>
          {rows.map((row) => (
            <VemoHomeGlassRow
              key={row.id}
              background={row.isPinned ? 'var(--vemo-pinned-row-bg)' : undefined}
              selected={pressed === row.id}
              onTap={() => change(row.id, (row.unread ?? 0) + 1)}
              onLongPress={(point) => openMenu(row, point)}
            >
              <Conversation row={row} />
            </VemoHomeGlassRow>
          ))}
        </VemoPullRefresh>
      </div>
    </Section>
  );
}

function Conversation({ row }: { row: Row }) {
  // Worked out on the first render and then kept, so that a tap on the row does not shift its
  // time. A row of 95 minutes first drawn at 12:00 stays at 10:25.
  const [time] = useState(() => new Date(Date.now() - row.minutesAgo * 60_000).toISOString());
  return (
    <span className={css.conversation}>
      {row.avatar}
      <span className={css.text}>
        <span className={css.titleLine}>
          <b>{row.title}</b>
          {row.isMuted && <icons.BellOffIcon size={14} color="var(--vemo-text-secondary)" />}
        </span>
        <span className={css.preview}>{row.preview}</span>
      </span>
      <span className={css.side}>
        <time>{TimeFmt.conversation(time)}</time>
        <VemoFlipUnreadBadge count={row.unread ?? 0} dot={row.isMuted} topInset={6} />
      </span>
    </span>
  );
}

/**
 * Chinese and Latin names and one that starts with an emoji, for the avatars drawn from names.
 * They also serve as React keys, so a name may not occur twice.
 */
const people = ['林小满', '陈屿', '苏打', 'Yolanda', '王建国', '阿初', '🐳 鲸落'];

function Avatars() {
  return (
    <Section title="头像">
      <div className={css.shelf}>
        {people.map((name) => (
          <VemoAvatar key={name} name={name} avatar="" size={44} />
        ))}
        <VemoAvatar name="澜朵" avatar={`${location.origin}/icon.svg`} size={44} />
        <VemoAvatar name="陈屿" avatar="" size={44} round />
        <FileTransferAvatar size={44} />
        <TamsaPayAvatar size={44} />
        <MassSendAvatar size={44} />
      </div>
      <VemoCellGroup>
        {people.slice(0, 3).map((name) => (
          <div key={name} className={css.cell}>
            <VemoAvatar name={name} avatar="" size={32} />
            {name}
          </div>
        ))}
      </VemoCellGroup>
    </Section>
  );
}

function Searching() {
  const [query, setQuery] = useState('');
  return (
    <Section title="搜索">
      <SearchBar hint="搜索" value={query} onChange={setQuery} />
    </Section>
  );
}

function Badges() {
  // Drives all the badges and the chat tab at once, so that their changes can be compared. The
  // third badge shows eleven times as much: 8 gives 88, and two more presses give 110, a third
  // digit.
  const [count, setCount] = useState(8);
  return (
    <Section title="未读角标">
      <div className={css.shelf}>
        <VemoFlipUnreadBadge count={count} />
        <VemoFlipUnreadBadge count={count} dot />
        <VemoFlipUnreadBadge count={count * 11} size={16} fontSize={10} />
        <UnreadBadge count={count} />
        <VemoRefreshDots active={false} progress={0.4} />
        <VemoRefreshDots active progress={1} />
        <span className={css.grow} />
        <Button look="text" onClick={() => setCount(0)}>
          清零
        </Button>
        <Button look="text" onClick={() => setCount(count + 1)}>
          加一
        </Button>
      </div>
      <div className={css.tabs}>
        <Tab label="聊天" icon={VemoChatTabIcon} isOn count={count} />
        <Tab label="通讯录" icon={VemoContactsTabIcon} />
        <Tab label="发现" icon={VemoDiscoverTabIcon} />
        <Tab label="我" icon={VemoMeTabIcon} />
      </div>
    </Section>
  );
}

/**
 * Renders the badge at a count of 0 as well, leaving it to the badge how zero looks and how it
 * gets there from another number.
 */
function Tab({ label, icon: Icon, isOn = false, count = 0 }: TabProps) {
  return (
    <span className={`${css.tab} ${isOn ? css.on : ''}`}>
      <Icon />
      <span className={css.tabBadge}>
        <VemoFlipUnreadBadge count={count} size={16} fontSize={10} />
      </span>
      {label}
    </span>
  );
}

interface TabProps {
  label: string;
  icon: icons.IconView;
  isOn?: boolean;
  count?: number;
}

function Settings() {
  // Both switches share one object, so each handler copies it before setting its own field;
  // otherwise turning one would lose the other. The third switch has a fixed value and no handler,
  // so it stays off.
  const [isOn, setOn] = useState({ notice: true, preview: false });
  return (
    <Section title="新消息通知">
      <VemoSettingsGroup>
        <VemoSettingsSwitchTile
          title="接收新消息通知"
          value={isOn.notice}
          onChanged={(notice) => setOn({ ...isOn, notice })}
        />
        <VemoSettingsSwitchTile
          title="通知显示消息内容"
          subtitle="关闭后，通知里只显示“收到一条新消息”，不显示发送人和内容"
          value={isOn.preview}
          onChanged={(preview) => setOn({ ...isOn, preview })}
        />
        <VemoSettingsSwitchTile title="夜间免打扰" value={false} />
        <VemoSettingsNavTile title="消息提示音" onTap={() => VemoToast.show('消息提示音')} />
      </VemoSettingsGroup>
    </Section>
  );
}

function Dialogs() {
  return (
    <Section title="弹层">
      <div className={css.buttons}>
        <Button onClick={() => VemoShareSheet.show({ text: '周末的海边', imageUrl: '/icon.svg' })}>
          分享到…
        </Button>
        <Button look="plain" onClick={pickTime}>
          选择日期和时间
        </Button>
        <Button look="danger" onClick={confirm}>
          删除聊天记录
        </Button>
      </div>
    </Section>
  );
}

async function pickTime() {
  // Read once, so that the three dates start from the same instant and the initial one surely lies
  // within the limits: 5 minutes after the first and well before the last, which is 365 days of
  // 86,400,000 ms away.
  const now = Date.now();
  const time = await VemoMaterialDateTimePicker.pick({
    firstDate: new Date(now),
    initialDate: new Date(now + 5 * 60_000),
    lastDate: new Date(now + 365 * 86_400_000),
  });
  // Without a time the picker was left with no choice, and nothing is shown.
  if (time) VemoToast.show(TimeFmt.chat(time.toISOString()));
}

/**
 * Within this module the name hides the browser's global `confirm`, so the button in `Dialogs`
 * opens the app's own dialog.
 */
async function confirm() {
  const isConfirmed = await showVemoConfirmDialog({
    title: '删除聊天记录',
    message: '将删除与“林小满”的全部聊天记录，且无法恢复。',
    confirmLabel: '删除',
    confirmColor: 'var(--vemo-badge)',
  });
  // Agreeing only shows the toast; no sample row is removed.
  if (isConfirmed) VemoToast.show('已删除');
}

/**
 * Has no state of its own. The QR code's colour is a fixed value, not a theme variable, so it
 * stays the same when the theme is switched.
 */
function Brand() {
  return (
    <Section title="品牌">
      <div className={css.bubbles}>
        <LoginBubbleBackground>
          <div className={css.hello}>
            <AppLogo size={72} radius={16} />
            欢迎来到澜朵
          </div>
        </LoginBubbleBackground>
      </div>
      <div className={css.qr}>
        <VemoStyledQr
          data="https://example.com/u/8a3f5c"
          color="#191919"
          size={220}
          logo={<VemoAvatar name="林小满" avatar="" size={36} />}
        />
        <div className={css.certificate}>
          <b>增值电信业务经营许可证</b>
          <CertWatermarkOverlay compact />
        </div>
      </div>
      <div className={css.nothing}>
        <VemoEmpty
          icon={icons.ChatsIcon}
          title="还没有聊天"
          sub="添加朋友，或者发起一个群聊"
          action={<Button>添加朋友</Button>}
        />
      </div>
    </Section>
  );
}

/**
 * Collected once when the module loads, so a new export of `icons` appears here without being
 * listed. The type guard goes by the name alone: anything exported with a name ending in `Icon` is
 * rendered as a component and has to be one.
 */
const allIcons = Object.entries(icons).filter((entry): entry is [string, icons.IconView] =>
  entry[0].endsWith('Icon'),
);

/**
 * The app bar at the end gets neither `leading` nor `onBack`, the case in which it leaves out the
 * back button.
 */
function Icons() {
  return (
    <Section title="图标">
      <div className={css.icons}>
        {allIcons.map(([name, Icon]) => (
          <span key={name} title={name}>
            <Icon />
          </span>
        ))}
      </div>
      <AppBar title="没有返回键的标题栏" />
    </Section>
  );
}
