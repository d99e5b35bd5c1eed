import { nav } from '@/nav';
import { Button, ShieldIcon } from '@/ui';
import { guideTexts } from './guideTexts';
import css from './showContinueConfirm.module.css';

/** Warns of false complaints. True only when the user goes on. */
export async function showContinueConfirm(kind: keyof typeof guideTexts): Promise<boolean> {
  const answer = await nav.show<boolean>(
    'dialog',
    (close) => (
      <div className={css.card}>
        <span className={css.sign}>
          <ShieldIcon size={28} />
        </span>
        {guideTexts[kind].warnings.map((line) => (
          <p key={line}>{line}</p>
        ))}
        <h2>是否继续投诉？</h2>
        <div className={css.buttons}>
          <Button className={css.cancel} onClick={() => close(false)}>
            取消
          </Button>
          <Button className={css.go} onClick={() => close(true)}>
            继续投诉
          </Button>
        </div>
      </div>
    ),
    { label: '是否继续投诉？', dismissible: false },
  );
  return answer === true;
}
