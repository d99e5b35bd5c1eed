const mark = 'asset:';
const folder = 'assets/chat_bg/';

/** The drawings, under the names by which chats remember them. */
const drawings = Object.fromEntries(
  Object.entries(
    import.meta.glob<string>('./presets/*.svg', { query: '?url&no-inline', import: 'default', eager: true }),
  ).map(([file, address]) => [file.replace('./presets/', folder).replace('.svg', '.png'), address]),
);

/** The app's own chat backgrounds. What is stored of them is a name, never an address. */
export const ChatBgPresets = {
  all: Object.keys(drawings).sort(),

  encode(path: string): string {
    const text = path.trim();
    return text.startsWith(mark) ? text : mark + text;
  },

  /** The name in a stored value, whatever form that has. Other backgrounds stay as they are. */
  decode(value: string): string {
    const text = value.trim();
    if (text.startsWith(mark)) return text.slice(mark.length);
    const start = text.indexOf(folder);
    return start > 0 ? text.slice(start).replace(/[?#].*$/s, '') : text;
  },

  isAssetBackground(value: string): boolean {
    const text = value.trim();
    return text.startsWith(mark) || text.includes(folder);
  },

  /** Where the picture lies; none for a name that this version doesn't know. */
  addressOf: (path: string): string | undefined => drawings[path],
};
