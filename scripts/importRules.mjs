const common = ['base', 'platform', 'nav', 'service', 'session', 'ui'];
const inChats = [...common, 'media', 'bubbles', 'composer'];

/**
 * Each room of src/ with the rooms that it may import. It names only rooms above its own line, so there are no
 * circles. A new room is one line; think twice before a new word on an old one.
 */
export const rooms = {
  base: [],
  platform: ['base'],
  service: ['base', 'platform'],
  nav: ['base', 'service'],
  session: ['base', 'platform', 'service', 'nav'],
  ui: ['base', 'platform', 'service', 'nav'],

  letters: common,
  codes: common,

  notify: common,
  signin: common,
  browser: common,

  media: [...common, 'codes'],
  bubbles: [...common, 'browser', 'media'],
  composer: [...common, 'letters', 'media', 'bubbles'],
  chat: inChats,
  mediachat: inChats,
  voice: inChats,
  stickers: inChats,
  location: inChats,
  calls: inChats,
  forward: [...inChats, 'letters', 'chat'],
  export: [...inChats, 'chat', 'forward'],

  money: [...inChats, 'codes'],
  wallet: [...common, 'letters', 'media', 'money'],

  membership: [...common, 'codes', 'money'],
  scan: [...common, 'browser', 'codes', 'membership'],

  contacts: [...inChats, 'letters'],
  friends: [...common, 'letters', 'media', 'contacts'],
  groups: [...common, 'letters', 'membership', 'media', 'contacts'],
  masssend: [...inChats, 'mediachat', 'forward'],

  moments: inChats,
  me: [...common, 'membership', 'media'],
  report: [...common, 'bubbles'],
  security: [...common, 'media'],
  home: [...common, 'bubbles', 'wallet', 'masssend'],
  find: [...common, 'bubbles', 'letters', 'contacts', 'home'],
};

/** The only room that knows everybody. It stands in no other room's list. */
export const top = 'app';
