/*
 * Draws a bar that looks like the input bar but whose buttons all lead to the composer's
 * explanation of the mute. The label tells a mute of the whole group from one of this member, and
 * follows the host's group state while the bar is shown. The voice button appears only if a room
 * has filled the slot for it.
 */
import { useStore } from '@/base';
import { silenceOf } from '@/session';
import { EmojiIcon, MicIcon, PlusCircleIcon } from '@/ui';
import css from './Composer.module.css';
import type { ComposerStore } from './ComposerStore';
import { composerSlots } from './composerSlots';

/** Stands in place of the input bar for a member who may not speak. Every touch of it says why. */
export function MuteBar({ composer }: { composer: ComposerStore }) {
  // Selects the kind of silence rather than the group, as the label needs nothing else.
  const silence = useStore(composer.host, ({ group }) => silenceOf(group));
  const explain = () => composer.explainMute();
  const icon = `${css.button} ${css.muted}`;
  return (
    <div className={css.bar}>
      {composerSlots.HoldToTalk && (
        <button type="button" className={icon} aria-label="语音" onClick={explain}>
          <MicIcon size={26} />
        </button>
      )}
      <button type="button" className={css.muteLabel} onClick={explain}>
        {silence === 'all' ? '全体禁言中' : '禁言中'}
      </button>
      <button type="button" className={icon} aria-label="表情" onClick={explain}>
        <EmojiIcon size={26} />
      </button>
      <button type="button" className={`${icon} ${css.last}`} aria-label="更多" onClick={explain}>
        <PlusCircleIcon size={26} />
      </button>
    </div>
  );
}
