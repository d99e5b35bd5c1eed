import { useState } from 'react';
import { SearchIcon } from '@/ui';
import css from './ForwardTargetPickerPage.module.css';
import type { TargetPick } from './TargetPick';

export function TargetSearch({ pick }: { pick: TargetPick }) {
  const [text, setText] = useState(pick.state.query);
  return (
    <label className={css.search}>
      <SearchIcon size={18} />
      <input
        type="search"
        placeholder="搜索"
        aria-label="搜索"
        value={text}
        onChange={(event) => {
          setText(event.target.value);
          pick.search(event.target.value);
        }}
      />
    </label>
  );
}
