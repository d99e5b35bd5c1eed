/** The pinyin initials of the characters from U+4E00 on, one letter each, "#" where there is none. */
declare module 'virtual:initials' {
  const initials: string;
  export default initials;
}
