/*
 * Keeps the text as typed in its own state and gives it to the pick, whose query is trimmed and in
 * lower case; bound to that query, the field would swallow a space at the end of a word.
 */
import { useState } from 'react';
import { SearchField } from '@/ui';
import css from './ForwardTargetPickerPage.module.css';
import type { TargetPick } from './TargetPick';

export function TargetSearch({ pick }: { pick: TargetPick }) {
  const [text, setText] = useState(pick.state.query);
  const search = (text: string) => {
    setText(text);
    pick.search(text);
  };
  return <SearchField className={css.search} on="page" hint="搜索" value={text} onChange={search} />;
}
