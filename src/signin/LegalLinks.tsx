import { nav } from '@/nav';
import css from './LegalLinks.module.css';

/** The two titles open their documents; only what stands around them may belong to a checkbox. */
export function LegalLinks({ between }: { between: string }) {
  return (
    <>
      <button type="button" className={css.link} onClick={() => nav.open('legal', { document: 'service' })}>
        《用户协议》
      </button>
      {between}
      <button type="button" className={css.link} onClick={() => nav.open('legal', { document: 'privacy' })}>
        《隐私政策》
      </button>
    </>
  );
}
