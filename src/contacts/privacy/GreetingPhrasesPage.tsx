import { useEffect, useState } from 'react';
import { errorText, longToastMs } from '@/base';
import {
  AppBarButton,
  askForText,
  EmptyNote,
  LoadState,
  Page,
  TrashIcon,
  VemoSettingsGroup,
  VemoToast,
} from '@/ui';
import css from './GreetingPhrasesPage.module.css';
import { greetingPhrasesStore } from './GreetingPhrasesStore';

export default function GreetingPhrasesPage() {
  /** Undefined while they are being read. */
  const [phrases, setPhrases] = useState<readonly string[]>();
  useEffect(() => void greetingPhrasesStore.list().then(setPhrases), []);

  const save = async (changed: readonly string[]) => {
    setPhrases(changed);
    try {
      await greetingPhrasesStore.save(changed);
      VemoToast.show('已保存', longToastMs);
    } catch (error) {
      VemoToast.show(errorText(error), longToastMs);
    }
  };
  const add = async () => {
    const phrase = await askForText({
      title: '添加打招呼语',
      hint: '输入常用语',
      maxLength: 50,
      confirmLabel: '确定',
      showsCount: true,
    });
    if (phrase) await save([...(phrases ?? []), phrase]);
  };
  return (
    <Page
      title="常用打招呼语"
      actions={
        <AppBarButton className={css.add} onClick={() => void add()}>
          添加
        </AppBarButton>
      }
    >
      {!phrases && <LoadState />}
      {phrases?.length === 0 && <EmptyNote>暂无常用语，点击右上角添加</EmptyNote>}
      {phrases && phrases.length > 0 && (
        <VemoSettingsGroup topMargin={10}>
          {phrases.map((phrase, at) => (
            <div key={`${at} ${phrase}`} className={css.phrase}>
              <span>{phrase}</span>
              <button
                type="button"
                aria-label={`删除 ${phrase}`}
                onClick={() => void save(phrases.filter((_, other) => other !== at))}
              >
                <TrashIcon size={20} />
              </button>
            </div>
          ))}
        </VemoSettingsGroup>
      )}
    </Page>
  );
}
