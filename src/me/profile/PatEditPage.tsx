import { type FormEvent, useState } from 'react';
import { graphemesOf } from '@/base';
import { usePage } from '@/nav';
import { Button, CloseButton, LimitedField, Page, useWork } from '@/ui';
import css from './edit.module.css';
import { profileExtraStore } from './profileExtras';

/** Changes what friends read when they pat the user. Gives the new text. */
export function PatEditPage({ initialPat }: { initialPat: string }) {
  const page = usePage<string>();
  const [pat, setPat] = useState(initialPat);
  const [isBusy, run] = useWork();

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isBusy || pat === initialPat) return;
    const text = pat.trimEnd();
    void run(async () => {
      await profileExtraStore.set('pat', text);
      page.close(text);
    }, String);
  };

  return (
    <Page
      title="设置拍一拍"
      leading={<CloseButton onClick={() => page.close()} />}
      footer={
        <div className={css.footer}>
          <Button type="submit" form="pat" isBusy={isBusy} disabled={pat === initialPat}>
            确定
          </Button>
        </div>
      }
    >
      <form id="pat" className={css.field} onSubmit={submit}>
        <span>朋友拍了拍我</span>
        <LimitedField
          autoFocus
          onFocus={(event) => event.currentTarget.select()}
          enterKeyHint="done"
          aria-label="拍一拍"
          value={pat}
          max={16}
          split={graphemesOf}
          onChange={setPat}
        />
      </form>
      <p className={css.note}>设置后，朋友拍你的时候将会出现</p>
    </Page>
  );
}
