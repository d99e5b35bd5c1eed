/*
 * Edits a group's name, its remark or the user's nickname in it, with the kind choosing the
 * wording, the picture and whether an empty text is allowed. The caller's save does the real work:
 * when it resolves the page closes with true, and when it rejects the error is shown and the text
 * stays for another try. Going back with the page's button gives false.
 */
import { type FormEvent, useRef, useState } from 'react';
import { errorText, longToastMs } from '@/base';
import { usePage } from '@/nav';
import {
  AppBarButton,
  BackButton,
  Button,
  CloseIcon,
  GroupAvatar,
  LimitedField,
  Page,
  VemoAvatar,
  VemoToast,
} from '@/ui';
import css from './GroupTextEditPage.module.css';

type GroupTextEditKind = 'myNickname' | 'remark' | 'groupName';

const texts = {
  groupName: {
    title: '修改群聊名称',
    note: '修改群聊名称后，将在群内通知其他成员。',
    hint: '群聊名称',
  },
  remark: { title: '备注', note: '群聊的备注仅自己可见', hint: '备注' },
  myNickname: {
    title: '我在群里的昵称',
    note: '昵称修改后，只会在此群内显示，群内成员都可以看见。',
    hint: '未设置则显示澜朵昵称',
  },
};

interface GroupTextEditPageProps {
  kind: GroupTextEditKind;
  text: string;
  /** Gets the text without blanks around it. A failure keeps the page open. */
  save: (text: string) => Promise<unknown>;
  /**
   * Used for the picture beside the field; an empty one falls back to "我" for the nickname and to
   * the group's name otherwise.
   */
  name: string;
  avatar: string;
  /** Offered as a remark. */
  groupName?: string;
  max: number;
}

/** Edits one line of text about a group. Gives true once it is saved. */
export function GroupTextEditPage(props: GroupTextEditPageProps) {
  const { kind, text: initial, save, name, avatar, groupName = '', max } = props;
  const page = usePage<boolean>();
  const [text, setText] = useState(initial);
  const [isSaving, setSaving] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  const wanted = text.trim();
  // Compares trimmed texts, so "Tea" edited to " Tea " is no change and can't be saved. A remark
  // or nickname may be emptied, which removes it, but a group name may not.
  const canSave = !isSaving && wanted !== initial.trim() && (kind !== 'groupName' || wanted !== '');
  const { title, note, hint } = texts[kind];

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!canSave) return;
    setSaving(true);
    try {
      await save(wanted);
      page.close(true);
    } catch (error) {
      // React empties the ref when the field unmounts, so an error that arrives after the user has
      // left isn't shown.
      if (field.current) VemoToast.show(errorText(error), longToastMs);
    }
    setSaving(false);
  };
  const replace = (next: string) => {
    setText(next);
    // The tap moved the focus to a button, and the clear button vanishes with the text, so the
    // field takes the focus back for further typing.
    field.current?.focus();
  };

  return (
    <Page
      title={title}
      background="var(--vemo-cell-bg)"
      leading={<BackButton onClick={() => page.close(false)} />}
      footer={
        <div className={css.footer}>
          <Button type="submit" form="group-text" isBusy={isSaving} disabled={!canSave}>
            完成
          </Button>
        </div>
      }
    >
      <p className={css.note}>{note}</p>
      <form id="group-text" className={css.field} onSubmit={(event) => void submit(event)}>
        {kind === 'myNickname' ? (
          <VemoAvatar name={name || '我'} avatar={avatar} size={40} />
        ) : (
          <GroupAvatar name={name || groupName} avatar={avatar} size={40} />
        )}
        <LimitedField
          ref={(element) => {
            field.current = element as HTMLInputElement | null;
          }}
          autoFocus
          enterKeyHint="done"
          aria-label={title}
          placeholder={hint}
          value={text}
          max={max}
          onChange={setText}
        />
        {text && (
          <AppBarButton className={css.clear} aria-label="清空" onClick={() => replace('')}>
            <CloseIcon size={18} />
          </AppBarButton>
        )}
      </form>
      {kind === 'remark' && groupName.trim() && (
        <p className={css.fill}>
          <span>群聊名称: {groupName}</span>
          <button type="button" onClick={() => replace(groupName.trim())}>
            填入
          </button>
        </p>
      )}
    </Page>
  );
}
