import { type FormEvent, useState } from 'react';
import { longToastMs, plainSigns, useStore } from '@/base';
import { usePage } from '@/nav';
import { sessionController } from '@/session';
import { BackButton, Button, Page, useWork, VemoToast } from '@/ui';
import { changeProfile } from '../changeProfile';
import { profileExtraStore } from '../profileExtras';
import css from './parleyId.module.css';

const idForm = /^[a-zA-Z][-_a-zA-Z0-9]{5,19}$/;

/** Takes the new account ID. True once the service has it. */
export function ParleyIdEditPage() {
  const page = usePage<boolean>();
  const current = useStore(sessionController, ({ session }) => session?.parleyId ?? '');
  /** Undefined until something is typed. */
  const [typed, setTyped] = useState<string>();
  const text = typed ?? current;
  /** Sent before, maybe with a lost answer: news of the profile then makes it the current one. */
  const [sent, setSent] = useState('');
  const [isBusy, run] = useWork();
  const wanted = plainSigns(text).trim();
  const isSaved = wanted === current;
  const canSave = wanted !== '' && (!isSaved || wanted === sent);

  const save = (event: FormEvent) => {
    event.preventDefault();
    if (isBusy || !canSave) return;
    if (!idForm.test(wanted))
      return VemoToast.show('澜朵号须字母开头，6-20 位，支持字母、数字、下划线、减号', longToastMs);
    void run(async () => {
      setSent(wanted);
      if (!isSaved) await changeProfile('vemo_id', wanted);
      profileExtraStore.clear();
      VemoToast.show('澜朵号已修改', longToastMs);
      page.close(true);
    });
  };

  return (
    <Page
      background="var(--vemo-cell-bg)"
      leading={<BackButton onClick={() => page.close(false)} />}
      footer={
        <div className={css.footer}>
          <Button type="submit" form="new-id" isBusy={isBusy} disabled={!canSave}>
            完成
          </Button>
        </div>
      }
    >
      <form id="new-id" className={css.form} onSubmit={save}>
        <h2>设置澜朵号</h2>
        <p>澜朵号是账号的唯一凭证。VIP 每年可修改 3 次，修改成功后立即生效。</p>
        <label>
          新澜朵号
          <span className={css.field}>
            <input
              type="text"
              // biome-ignore lint/a11y/noAutofocus: the page asks for nothing else.
              autoFocus
              autoCapitalize="off"
              autoCorrect="off"
              spellCheck={false}
              enterKeyHint="done"
              maxLength={20}
              placeholder="填写新的澜朵号"
              value={text}
              onChange={(event) => setTyped(event.target.value)}
            />
          </span>
        </label>
      </form>
    </Page>
  );
}
