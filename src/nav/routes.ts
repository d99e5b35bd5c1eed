/**
 * Every page that can be opened by name: its parameters and what it gives back when it closes. Rooms open each
 * other's pages through this table only; `app` says which component stands behind a name.
 */
export interface Routes {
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
  'add-friend': Page;
  scan: Page<undefined, 'my_qr'>;
  'my-qr': Page;
  'vip-group-intro': Page<{ selectedUids: readonly number[] }>;
  'pay-assistant': Page;
  'mass-send-assistant': Page;
  'pc-devices': Page;
  'group-join-applies': Page<{ groupId: string }>;
  /** All shared controls on one page, to look at. */
  'ui-gallery': Page;
}

interface Page<Params = undefined, Result = undefined> {
  params: Params;
  result: Result;
}

export type RouteName = keyof Routes;
export type ParamsOf<Name extends RouteName> = Routes[Name]['params'];
export type ResultOf<Name extends RouteName> = Routes[Name]['result'];
