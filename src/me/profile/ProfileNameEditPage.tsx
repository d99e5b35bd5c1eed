import { type FormEvent, useState } from 'react';
import { graphemesOf, longToastMs } from '@/base';
import { usePage } from '@/nav';
import { AppBarButton, CloseIcon, LimitedField, Page, Spinner, useWork, VemoToast } from '@/ui';
import { changeProfile } from './changeProfile';
import css from './edit.module.css';

const maxLength = 32;

/** Changes the user's nickname. */
export function ProfileNameEditPage({ initialName }: { initialName: string }) {
  const page = usePage<boolean>();
  const [name, setName] = useState(initialName);
  const [isBusy, run] = useWork();
  const wanted = name.trim();
  const canSubmit = !isBusy && wanted !== '' && wanted !== initialName.trim();

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!canSubmit) return;
    // The service counts an emoji as two or more.
    if (wanted.length > maxLength) return VemoToast.show('名字不能超过32个字', longToastMs);
    void run(async () => {
      await changeProfile('nickname', wanted);
      page.close(true);
    });
  };

  return (
    <Page
      title="设置名字"
      leading={<AppBarButton onClick={() => page.close(false)}>取消</AppBarButton>}
      actions={
        <button type="submit" form="profile-name" className={css.finish} disabled={!canSubmit}>
          {isBusy ? <Spinner size={16} color="#ffffff" /> : '完成'}
        </button>
      }
    >
      <form id="profile-name" className={css.field} onSubmit={submit}>
        <LimitedField
          autoFocus
          onFocus={(event) => event.currentTarget.select()}
          enterKeyHint="done"
          placeholder="填写名字"
          aria-label="名字"
          value={name}
          max={maxLength}
          split={graphemesOf}
          onChange={setName}
        />
        {name && (
          <AppBarButton className={css.clear} aria-label="清空" onClick={() => setName('')}>
            <CloseIcon size={18} />
          </AppBarButton>
        )}
      </form>
    </Page>
  );
}
