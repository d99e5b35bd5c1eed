import type { JsonMap } from '@/base';
import type { ChatMessage, FriendUser, GroupInfo } from '@/service';

/**
 * Every page that can be opened by name: its parameters and what it gives back when it closes. Rooms open each
 * other's pages through this table only; `app` says which component stands behind a name.
 */
interface Routes {
  chat: Page<{
    /** The other user of a private chat; one's own id for the file-transfer conversation. */
    peerUid?: number;
    groupId?: string;
    /** Given for the file-transfer conversation only. */
    conversationId?: string;
    title: string;
    avatar?: string;
    /** A message to scroll to after opening. */
    locateMsgId?: string;
  }>;
  'global-search': Page;
  'contacts-search': Page;
  /** Chooses some of the people given. Gives their ids in the order of choosing, never none. */
  'contact-picker': Page<
    {
      title: string;
      friends: readonly FriendUser[];
      maxSelect: number;
      /** Are not listed. */
      hiddenIds?: ReadonlySet<number>;
      /** Are listed as chosen for good, with a word that says why. */
      joinedIds?: ReadonlySet<number>;
      joinedLabel?: string;
      showSelectAll?: boolean;
      /** Are chosen from the start. */
      chosenIds?: readonly number[];
    },
    number[]
  >;
  'new-friends': Page;
  'group-list': Page<{ groups: readonly GroupInfo[] }>;
  /** The tags that the user gave to friends. */
  tags: Page;
  'tag-members': Page<{ tag: string; friends: readonly FriendUser[] }>;
  'add-friend': Page;
  'account-search': Page;
  'phone-contacts': Page;
  /** Friends who have deleted or blocked the user. */
  'zombie-fans': Page;
  scan: Page<undefined, 'my_qr'>;
  'my-qr': Page;
  /** Signs the user in on a computer that shows the ticket as a code. */
  'pc-login-confirm': Page<{ ticket: string }>;
  /** Pays somebody whose code was scanned. The payer chooses an amount of 0. */
  'wallet-qr-pay': Page<{
    payeeUid: number;
    name: string;
    avatar: string;
    accountId: string;
    amountFen: number;
  }>;
  /** Puts money into a red packet, for one person or for a group. Gives the service's answer with the message. */
  'send-red-packet': Page<{ peerUid: number; groupId: string }, JsonMap>;
  /** Gives the service's answer with the message. */
  'send-transfer': Page<{ peerUid: number; name: string; avatar: string; accountId: string }, JsonMap>;
  /** Who got what of a red packet. */
  'red-packet': Page<{
    packetId: string;
    senderName: string;
    senderAvatar: string;
    greeting: string;
    cover: string;
    /** What the user has got, as far as that is known. */
    myClaimFen: number;
    tip: string;
    cannotClaimSelf: boolean;
  }>;
  /** Gives the transfer's status at the time of leaving. */
  transfer: Page<
    {
      transferId: string;
      amountFen: number;
      isReceiver: boolean;
      note: string;
      status: string;
      createdAt: string;
      receivedAt: string;
    },
    string
  >;
  /** The code by which others pay the user. */
  'receive-code': Page;
  'pay-settings': Page;
  wallet: Page;
  /** What the wallet offers, with the balance. */
  'service-hub': Page;
  'service-center': Page;
  'wallet-bills': Page;
  /** An entry of the bill, as the service writes it. */
  'bill-detail': Page<{ entry: JsonMap }>;
  /** Works with the entries that are known until it has the newest. */
  'wallet-stats': Page<{ entries: readonly JsonMap[] }>;
  'stats-category': Page<{ title: string; entries: readonly JsonMap[] }>;
  /** Both give the service's last answer, with "balance_fen", once money has moved. */
  'wallet-recharge': Page<undefined, JsonMap>;
  'wallet-withdraw': Page<{ balanceFen: number }, JsonMap>;
  'bank-cards': Page;
  /** True when a card was added. */
  'bank-card-add': Page<undefined, boolean>;
  /** The card as the service writes it. True when it was removed. */
  'bank-card': Page<{ card: JsonMap; onRemark: (remark: string) => void }, boolean>;
  'bank-card-bills': Page<{ card: JsonMap }>;
  'bank-card-limits': Page<{ card: JsonMap }>;
  /** Proves the user's real name. */
  'real-name-auth': Page;
  /** Shows a group to somebody who has its code, and lets them in. */
  'group-qr-join': Page<{ groupId: string }>;
  /** Says what groups can do, and creates one. */
  'vip-group-intro': Page<{ selectedUids: readonly number[] }>;
  'pay-assistant': Page;
  'mass-send-assistant': Page;
  'pc-devices': Page;
  'group-join-applies': Page<{ groupId: string }>;
  /** Pictures are media addresses, or content that is yet to be uploaded. True when a moment was published. */
  'moment-publish': Page<{ text: string; images: readonly (string | Blob)[] }, boolean>;
  /** Gives "cleared", "bg", or "locate:" and the id of a message that the chat is to show. */
  'chat-detail': Page<{ conversationId: string; peerUid: number; title: string; avatar: string }, string>;
  /** Gives what `chat-detail` gives. */
  'group-settings': Page<{ groupId: string }, string>;
  /** True when the notice was edited. */
  'group-notice': Page<
    {
      groupId: string;
      title: string;
      notice: string;
      updatedAt: string;
      canEdit: boolean;
      checkinEnabled: boolean;
      checkinChecked: boolean;
      onCheckedIn: () => void;
    },
    boolean
  >;
  /** Opened by `openPictures`. Gives what is to go on, on the page below, once the viewer has closed. */
  'image-viewer': Page<
    {
      /** Addresses with the messages that they come from. */
      pictures: readonly { url: string; message?: ChatMessage }[];
      start: number;
      /** The conversation's pictures and videos, for the gallery. */
      chatMediaMessages?: readonly ChatMessage[];
      excludeConversationId?: string;
    },
    () => Promise<void>
  >;
  /** The pictures and videos of a conversation, newest first. */
  'chat-media': Page<{
    messages: readonly ChatMessage[];
    /** Scrolled to. */
    initialMessage?: ChatMessage;
    excludeConversationId?: string;
  }>;
  /** Opened by `openVideo`. A file that is still on the device is played in place of the address. */
  'video-player': Page<{ url: string; cover: string; title?: string; file?: Blob }>;
  /** Chooses chats to send to, for the room that forwards messages, which knows what is given. */
  'forward-picker': Page<{ excludeConversationId?: string }, readonly object[]>;
  /** What the user has kept of messages. */
  favorites: Page;
  /** Chooses a favourite that is to be sent to somebody. Gives it as the service wrote it. */
  'favorite-picker': Page<{ targetName: string }, JsonMap>;
  /** Shows what is to be exported of a chat. `exportMessages` knows the draft; gives the record made of it. */
  'chat-export': Page<{ draft: object }, object>;
  /** What the user has exported of chats. */
  'export-records': Page;
  /** True when the chat has got another background. */
  'chat-background': Page<{ conversationId: string }, boolean>;
  /** Gives the chosen one of the app's own backgrounds. */
  'chat-background-presets': Page<{ current: string }, string>;
  /** Chooses a place, in the form of a location message's content. */
  'location-pick': Page<undefined, { lat: number; lng: number; name: string; address: string; zoom: number }>;
  'location-view': Page<{ lat: number; lng: number; name: string; address: string }>;
  /** `moment` is shown until the whole one has been loaded. */
  'moment-detail': Page<{ momentId: string; moment?: JsonMap }>;
  /** Who has liked and commented the user's moments. */
  'moment-interactions': Page;
  /** A text that is too long for the place where it stands. */
  'long-text': Page<{ text: string }>;
  /** The messages of a chat-history record. */
  'chat-history': Page<{
    title: string;
    items: readonly JsonMap[];
    /** The message that carries the record, when it was opened from a chat. */
    message?: ChatMessage;
    conversationId?: string;
    /** Who said what. */
    showAvatars: boolean;
    showTimes: boolean;
  }>;
  /** Who has read a message; the counts are shown until the lists have been loaded. */
  'message-receipts': Page<{
    msgId: string;
    groupId: string;
    readCount: number;
    unreadCount: number;
  }>;
  /** Somebody who is no friend has the relation "stranger". The group is the one in which they were met. */
  'friend-profile': Page<{
    user: FriendUser;
    groupId?: string;
    /** How the user was found, such as "qr" or "account". */
    source?: string;
  }>;
  /** True when the friend was deleted. */
  'friend-settings': Page<{ user: FriendUser }, boolean>;
  'friend-permission': Page<{ userId: number }>;
  /** True when something was saved. */
  'friend-remark': Page<{ user: FriendUser }, boolean>;
  blacklist: Page;
  'own-profile': Page;
  'profile-edit': Page;
  'friend-moments': Page<{ user: FriendUser }>;
  'my-moments': Page;
  /** Who may find and add the user, and what comes with it. */
  'friend-privacy': Page;
  'add-me-methods': Page;
  'greeting-phrases': Page;
  /** The friends whose moments the user doesn't see. */
  'hidden-moments-friends': Page;
  /** Asks somebody to become friends. True when the request was sent or accepted at once. */
  'friend-verify': Page<{ user: FriendUser; source: string }, boolean>;
  'group-manage': Page<{ groupId: string; group?: GroupInfo }>;
  /** The code by which others may join the group. */
  'group-qr': Page<{ group: GroupInfo }>;
  /** Searches one chat. Gives the message that the user picked. */
  'chat-search': Page<{ conversationId: string; title: string; avatar: string }, { msgId: string }>;
  /** Buys or renews a membership. */
  'buy-vip': Page;
  'invite-reward': Page;
  /** A picture with the code by which the user brings others. */
  'invite-poster': Page;
  /** The operator's licences and certificates. */
  about: Page;
  settings: Page;
  /** Mobile number, login password and devices. */
  'account-security': Page;
  'minor-mode': Page;
  'notification-settings': Page;
  'display-settings': Page;
  'storage-cleanup': Page;
  /** Clears and deletes the user's chats, one or all. */
  'chat-histories': Page;
  'desktop-guide': Page;
  login: Page;
  register: Page;
  /** For a signed-in user who forgot the password. True when a new one was set. */
  'reset-password': Page<{ mobile: string }, boolean>;
  /** True when the password was changed, or reset for one that was forgotten. */
  'change-password': Page<undefined, boolean>;
  /** Binds the first mobile number or changes it. True when that was done. */
  'bind-mobile': Page<undefined, boolean>;
  'switch-account': Page;
  legal: Page<{ document: 'service' | 'privacy' | 'collect' | 'share' }>;
  /** For the link opener alone, which checks an address first. */
  browser: Page<{
    url: string;
    title: string;
    /** Opens on the view that says why the page is not shown. */
    blocked?: boolean;
    blockedTitle?: string;
    blockedMessage?: string;
    blockedHost?: string;
  }>;
  /**
   * Lets the user tick messages in a view like their chat. Gives the ids in the order of ticking, never none. Messages
   * that the service doesn't have and system tips are left out.
   */
  'message-picker': Page<
    {
      messages: readonly ChatMessage[];
      /** Are ticked from the start. */
      chosenIds?: readonly string[];
      /** Whose messages are not the user's own. */
      peerName: string;
      peerAvatar: string;
    },
    string[]
  >;
  /** Messages of the target's chat may be given as evidence, as the service writes them. True when a complaint was filed. */
  'complaint-guide': Page<
    {
      targetKind: 'user' | 'group';
      targetId: string;
      title: string;
      messages: readonly JsonMap[];
    },
    boolean
  >;
  /** `openAlbumPicker` knows what is picked. The assets with the `chosen` ids are selected from the start. */
  'album-picker': Page<{ limit: number; chosen: readonly string[] }, readonly object[]>;
  /** Takes a picture or a short video. */
  camera: Page<undefined, { file: DeviceFile; isVideo: boolean; seconds: number }>;
  /** `openImageEditor` knows the documents' type. */
  'image-editor': Page<
    { file: DeviceFile; initialDocument?: object },
    { file: DeviceFile; document: object }
  >;
  /** Where the user adds and deletes stickers. */
  'sticker-manager': Page<{ uid: number }>;
}

/** Pages that fade in over what lies below instead of sliding in from the side. */
export const fadingPages: ReadonlySet<RouteName> = new Set<RouteName>([
  'album-picker',
  'camera',
  'image-editor',
  'image-viewer',
  'video-player',
]);

/** Pages that fill a wide window too, where the others are as wide as a phone. */
export const widePages: ReadonlySet<RouteName> = new Set<RouteName>(['image-viewer', 'video-player']);

/** What the platform's `LocalFile` is. */
interface DeviceFile {
  readonly id: string;
  readonly name: string;
  readonly size: number;
  readonly blob: Blob;
}

interface Page<Params = undefined, Result = undefined> {
  params: Params;
  result: Result;
}

export type RouteName = keyof Routes;
export type ParamsOf<Name extends RouteName> = Routes[Name]['params'];
export type ResultOf<Name extends RouteName> = Routes[Name]['result'];
