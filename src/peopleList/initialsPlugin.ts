import { pinyin } from 'pinyin-pro';
import type { Plugin } from 'vite';

const name = 'virtual:initials';
const first = 0x4e00;
const last = 0x9fff;

/**
 * Gives the app the pinyin initials of the common characters as one text. The dictionary they come from takes longer
 * to start on a phone than a list of contacts may take to open, so it stays with the build.
 */
export function initialsPlugin(): Plugin {
  return {
    name: 'initials',
    resolveId: (id) => (id === name ? `\0${name}` : undefined),
    load(id) {
      if (id !== `\0${name}`) return undefined;
      let initials = '';
      for (let code = first; code <= last; code++) initials += initialOf(String.fromCodePoint(code));
      return `export default ${JSON.stringify(initials)};`;
    },
  };
}

/** As in a surname, which a name begins with; "乐" begins more nicknames than surnames. */
function initialOf(character: string): string {
  const mode = character === '乐' ? 'normal' : 'surname';
  const initial = pinyin(character, { pattern: 'first', toneType: 'none', mode }).charAt(0);
  return /[a-z]/i.test(initial) ? initial.toUpperCase() : '#';
}
