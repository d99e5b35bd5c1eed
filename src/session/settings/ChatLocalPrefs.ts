import { clamp, Store } from '@/base';
import type { Preferences } from '@/platform';

const clampScale = (scale: number) => clamp(scale, 0.85, 1.4);

interface ChatLocalState {
  fontScale: number;
  enterToSend: boolean;
  independentSend: boolean;
  /** "light", "dark" or "system"; anything else stored means light. */
  themeMode: string;
  defaultBackground: string;
  /** CSS pixels; 0 until the soft keyboard was seen. */
  keyboardHeight: number;
}

/** How chats look and behave on this device, whoever is signed in. */
export class ChatLocalPrefs extends Store<ChatLocalState> {
  private isLoaded = false;

  constructor(private readonly preferences: Preferences) {
    super({
      fontScale: 1,
      enterToSend: true,
      independentSend: false,
      themeMode: 'light',
      defaultBackground: '',
      keyboardHeight: 0,
    });
  }

  async init(): Promise<void> {
    const { preferences } = this;
    await preferences.load();
    if (this.isLoaded) return;
    this.isLoaded = true;
    const independentSend = preferences.getBoolean('chat_independent_send') ?? false;
    const keyboardHeight = preferences.getNumber('chat_keyboard_height') ?? 0;
    this.update({
      fontScale: clampScale(preferences.getNumber('chat_font_scale') ?? 1),
      enterToSend: !independentSend && (preferences.getBoolean('chat_enter_to_send') ?? true),
      independentSend,
      themeMode: preferences.getString('app_theme_mode') ?? 'light',
      defaultBackground: preferences.getString('chat_default_background') ?? '',
      keyboardHeight: keyboardHeight > 80 ? keyboardHeight : 0,
    });
  }

  async setFontScale(scale: number): Promise<void> {
    await this.init();
    const fontScale = clampScale(scale);
    if (Math.abs(fontScale - this.state.fontScale) < 0.0001) return;
    this.update({ fontScale });
    await this.preferences.set('chat_font_scale', fontScale);
  }

  async setThemeMode(themeMode: 'light' | 'dark' | 'system'): Promise<void> {
    await this.init();
    if (themeMode === this.state.themeMode) return;
    this.update({ themeMode });
    await this.preferences.set('app_theme_mode', themeMode);
  }

  async setKeyboardHeight(keyboardHeight: number): Promise<void> {
    if (keyboardHeight <= 80) return;
    await this.init();
    if (Math.abs(keyboardHeight - this.state.keyboardHeight) < 1) return;
    this.update({ keyboardHeight });
    await this.preferences.set('chat_keyboard_height', keyboardHeight);
  }
}
