import { nav } from '@/nav';
import { Sheet } from '@/ui';
import css from './sex.module.css';

const labels: Record<string, string> = {
  '0': '不展示',
  '1': '男',
  '2': '女',
  m: '男',
  f: '女',
};

/** What a stored value says; an unknown one says itself. */
export function sexLabel(stored: string): string {
  const text = stored.trim();
  if (/^male$/i.test(text)) return '男';
  if (/^female$/i.test(text)) return '女';
  return Object.hasOwn(labels, text) ? labels[text]! : text;
}

/** Gives the value to store. */
export function pickSex(): Promise<string | undefined> {
  return nav.show<string>(
    'sheet',
    (close) => (
      <Sheet>
        {['1', '2', '0'].map((value) => (
          <button key={value} type="button" className={css.choice} onClick={() => close(value)}>
            {labels[value]}
          </button>
        ))}
        <button type="button" className={`${css.choice} ${css.cancel}`} onClick={() => close()}>
          取消
        </button>
      </Sheet>
    ),
    { label: '性别' },
  );
}
