/*
 * Holds the alert settings in memory and keeps a copy of each change in the device preferences.
 * The state starts from defaults, and `init` replaces it once with what is stored. Each setter
 * runs `init` first, then updates the state, then writes, so listeners see a change before it has
 * reached the preferences.
 */
import { Store } from '@/base';
import type { Preferences } from '@/platform';

interface NotificationPrefs {
  messageNotify: boolean;
  callNotify: boolean;
  soundHint: boolean;
  vibrateHint: boolean;
  showMessageDetail: boolean;
  /** "full", "name_only" or "hidden". */
  displayMode: string;
  /** Whether a message of the open conversation alerts too. */
  inChatNotify: boolean;
  callRing: string;
}

/** Whether and how messages and calls alert on this device, whoever is signed in. */
export class NotificationPrefsStore extends Store<NotificationPrefs> {
  private isLoaded = false;

  constructor(private readonly preferences: Preferences) {
    super({
      messageNotify: true,
      callNotify: true,
      soundHint: true,
      vibrateHint: true,
      showMessageDetail: true,
      displayMode: 'full',
      inChatNotify: true,
      callRing: 'default',
    });
  }

  async init(): Promise<void> {
    const { preferences } = this;
    await preferences.load();
    // Checked after the wait, because several callers can be waiting for the same load. Only the
    // first one fills the state; a second fill could undo what a setter has changed since.
    if (this.isLoaded) return;
    this.isLoaded = true;
    const isOn = (key: string) => preferences.getBoolean(key) ?? true;
    const displayMode = preferences.getString('notify_display');
    // An explicit flag wins; without one the mode decides. A stored "name_only" alone gives true,
    // "hidden" gives false, and nothing at all gives true and then "full" below.
    const showMessageDetail = preferences.getBoolean('notify_show_detail') ?? displayMode !== 'hidden';
    this.update({
      messageNotify: isOn('notify_message'),
      callNotify: isOn('notify_call'),
      soundHint: isOn('notify_sound_hint'),
      vibrateHint: isOn('notify_vibrate_hint'),
      showMessageDetail,
      displayMode: displayMode ?? (showMessageDetail ? 'full' : 'hidden'),
      inChatNotify: isOn('notify_in_chat'),
      callRing: preferences.getString('notify_call_ring') ?? 'default',
    });
  }

  async setMessageNotify(messageNotify: boolean): Promise<void> {
    await this.init();
    this.update({ messageNotify });
    await this.preferences.set('notify_message', messageNotify);
  }

  async setSoundHint(soundHint: boolean): Promise<void> {
    await this.init();
    this.update({ soundHint });
    await this.preferences.set('notify_sound_hint', soundHint);
  }

  async setVibrateHint(vibrateHint: boolean): Promise<void> {
    await this.init();
    this.update({ vibrateHint });
    await this.preferences.set('notify_vibrate_hint', vibrateHint);
  }

  async setShowMessageDetail(showMessageDetail: boolean): Promise<void> {
    // Without this wait a later first `init` would put the stored values over the new one.
    await this.init();
    // Turning details on replaces a stored "name_only" by "full". Both keys go out in one write,
    // so that they keep agreeing.
    const displayMode = showMessageDetail ? 'full' : 'hidden';
    this.update({ showMessageDetail, displayMode });
    await this.preferences.write({ notify_show_detail: showMessageDetail, notify_display: displayMode });
  }
}
