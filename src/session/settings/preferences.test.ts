/*
 * Runs the settings stores over in-memory preferences that hold raw stored values. Most cases
 * follow one pattern: fill the preferences, change something through a store, then read it back
 * through a second store on the same preferences, which proves that the value was written and not
 * just remembered. The cases for hidden messages also change the account or join the writes of two
 * tabs.
 */
import { describe, expect, it } from 'vitest';
import type { PreferenceValue } from '@/platform';
import { MemoryPreferences } from '@/platform/testing';
import { ChatHiddenStore } from './ChatHiddenStore';
import { ChatLocalPrefs } from './ChatLocalPrefs';
import { HotPatchStore } from './HotPatchStore';
import { NotificationPrefsStore } from './NotificationPrefsStore';

describe('ChatLocalPrefs', () => {
  // The font scale is held between 0.85 and 1.4, so 2 becomes 1.4 and 0.1 becomes 0.85. A keyboard
  // height of 80 counts as none, while 81 is kept. In the third row the independent send setting
  // wins over a stored `chat_enter_to_send`.
  it.each([
    [
      { chat_font_scale: 2, chat_keyboard_height: 80 },
      { fontScale: 1.4, keyboardHeight: 0 },
    ],
    [
      { chat_font_scale: 0.1, chat_keyboard_height: 81 },
      { fontScale: 0.85, keyboardHeight: 81 },
    ],
    [{ chat_independent_send: true, chat_enter_to_send: true }, { enterToSend: false }],
    [{}, { fontScale: 1, enterToSend: true, themeMode: 'light', keyboardHeight: 0 }],
  ])('reads %o as %o', async (stored, state) => {
    const prefs = new ChatLocalPrefs(new MemoryPreferences(stored));
    await prefs.init();
    expect(prefs.state).toMatchObject(state);
  });

  it('keeps what is set, also before it was loaded', async () => {
    const preferences = new MemoryPreferences({ chat_font_scale: 1 });
    const prefs = new ChatLocalPrefs(preferences);
    await prefs.setFontScale(3);
    await prefs.setKeyboardHeight(300);
    // Neither a fraction nor a height of 80 replaces the 300 set before, as the fresh store below
    // shows.
    await prefs.setKeyboardHeight(300.5);
    await prefs.setKeyboardHeight(80);
    const next = new ChatLocalPrefs(preferences);
    await next.init();
    expect(next.state).toMatchObject({ fontScale: 1.4, keyboardHeight: 300 });
  });
});

describe('NotificationPrefsStore', () => {
  // Each row stores just one of the two keys, and the other value has to be derived from it.
  it.each([
    [{ notify_display: 'hidden' }, { showMessageDetail: false, displayMode: 'hidden' }],
    [{ notify_display: 'name_only' }, { showMessageDetail: true, displayMode: 'name_only' }],
    [{ notify_show_detail: false }, { showMessageDetail: false, displayMode: 'hidden' }],
  ])('reads %o as %o', async (stored, state) => {
    const prefs = new NotificationPrefsStore(new MemoryPreferences(stored));
    await prefs.init();
    expect(prefs.state).toMatchObject(state);
  });

  it('keeps what is set before it was loaded', async () => {
    const preferences = new MemoryPreferences({ notify_message: true, notify_display: 'name_only' });
    const prefs = new NotificationPrefsStore(preferences);
    // No `init` comes before this. The setter has to load the stored true first and then put false
    // over it.
    await prefs.setMessageNotify(false);
    await prefs.setShowMessageDetail(true);
    expect(prefs.state).toMatchObject({ messageNotify: false, displayMode: 'full' });
    expect(preferences.getBoolean('notify_message')).toBe(false);
  });
});

describe('ChatHiddenStore', () => {
  it('adds to what is stored, also twice at once', async () => {
    // The stored list mixes a number, a string and an empty string. It is read as "1" and "a", and
    // the empty entry is dropped.
    const preferences = new MemoryPreferences({ chat_hidden_msg_1_c: '[1, "a", ""]' });
    const hidden = new ChatHiddenStore(preferences, () => 1);
    // `contains` answers at once from memory, so before the first load even a stored id is unknown
    // to it.
    expect(hidden.contains('c', '1')).toBe(false);
    // Both calls start before either has loaded. The result must hold m1 and m2, so neither may
    // write back a set that lacks the other's id.
    await Promise.all([hidden.addAll('c', ['', 'm1']), hidden.addAll('c', ['m2'])]);
    expect(hidden.contains('c', 'm1')).toBe(true);
    expect(await new ChatHiddenStore(preferences, () => 1).load('c')).toEqual(
      new Set(['1', 'a', 'm1', 'm2']),
    );
    // Saving an empty set removes the key instead of storing an empty list.
    await hidden.save('c', new Set());
    expect(preferences.keys()).toEqual([]);
  });

  it('is each account’s own, and what all shared goes to the first that asks', async () => {
    const preferences = new MemoryPreferences({ chat_hidden_msg_c: '["old"]' });
    // The store asks for the user id through a function, so changing this variable changes the
    // account under a living store.
    let uid = 1;
    const hidden = new ChatHiddenStore(preferences, () => uid);
    // Account 1 asks first and so takes over the shared "old" next to its own "mine". Account 2
    // then finds nothing.
    await hidden.addAll('c', ['mine']);
    uid = 2;
    expect([await hidden.load('c'), hidden.contains('c', 'mine')]).toEqual([new Set(), false]);
    // Clearing as account 2 must leave the entries of account 1, which are read back below.
    await hidden.clear('c');
    uid = 1;
    expect(await new ChatHiddenStore(preferences, () => 1).load('c')).toEqual(new Set(['old', 'mine']));
    expect(hidden.contains('c', 'old')).toBe(true);
  });

  it('leaves what another tab has still to tell the service', () => {
    const device: Record<string, PreferenceValue | null> = {};
    // Each tab gets preferences of its own and sees nothing of the other's, but all writes land in
    // the one `device` record.
    const openTab = () => {
      const preferences = new MemoryPreferences();
      preferences.write = async (changes) => void Object.assign(device, changes);
      return new ChatHiddenStore(preferences, () => 1);
    };
    const [tab, other] = [openTab(), openTab()];
    tab.setUntold('c', ['a', 'b'], true);
    other.setUntold('c', ['d'], true);
    tab.setUntold('c', ['a'], false);
    // A null in a write stands for a removed key, so such entries are left out before a new store
    // reads the record.
    const left = Object.fromEntries(
      Object.entries(device).flatMap(([key, value]) => (value ? [[key, value]] : [])),
    );
    // The first tab withdrew only "a". Its "b" and the other tab's "d" both survive, which would
    // fail if the tabs wrote over one common list.
    expect(new ChatHiddenStore(new MemoryPreferences(left), () => 1).untold).toEqual(
      new Map([['c', ['b', 'd']]]),
    );
  });
});

describe('HotPatchStore', () => {
  it('keeps the map that a patch does not carry, and takes unreadable ones as empty', async () => {
    const preferences = new MemoryPreferences({
      app_hot_features_json: '[1]',
      app_hot_config_json: '{"a":1}',
    });
    // The null leaves the stored config as it is, so `{ a: 1 }` is still there afterwards. The
    // stored features are valid JSON but a list and no map, and the patch's features take their
    // place.
    await new HotPatchStore(preferences).applyInline(3, null, { tab_discover: { status: 'off' } }, 'third');
    const next = new HotPatchStore(preferences);
    await next.init();
    expect(next.state).toEqual({
      hotPatchCode: 3,
      hotFeatures: { tab_discover: { status: 'off' } },
      hotConfig: { a: 1 },
    });
  });
});
