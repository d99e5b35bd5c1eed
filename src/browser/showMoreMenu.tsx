import { nav } from '@/nav';
import { clipboard, otherApps } from '@/platform';
import { VemoToast } from '@/ui';
import css from './showMoreMenu.module.css';

/** Only within a tap: browsers open windows at no other time. */
export function openOutside(url: string): void {
  otherApps.open(url).catch(() => VemoToast.showSnackBar('无法打开浏览器'));
}

/** What can be done with a web page besides reading it. */
export async function showMoreMenu(url: string, reload: () => void): Promise<void> {
  const copy = async () => {
    try {
      await clipboard.writeText(url);
      VemoToast.showSnackBar('链接已复制');
    } catch {
      VemoToast.showSnackBar('复制失败');
    }
  };

  await nav.show(
    'sheet',
    (close) => {
      // The work starts within the tap: copying and opening windows are allowed only there.
      const entry = (label: string, run?: () => unknown) => (
        <button
          type="button"
          onClick={() => {
            close();
            run?.();
          }}
        >
          {label}
        </button>
      );
      return (
        <div className={css.menu}>
          {entry('复制链接', copy)}
          {entry('在浏览器打开', () => openOutside(url))}
          {entry('刷新', reload)}
          {entry('取消')}
        </div>
      );
    },
    { label: '更多' },
  );
}
