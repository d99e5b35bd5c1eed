/*
 * Lets the user look somebody up and ask them to become a friend. The page keeps the typed text,
 * and an AccountSearch keeps what was found. An edit goes to `changeTo`, which hides or drops the
 * old result, and submitting goes to `search`, which asks the service. Results reads the finder
 * through `shownOf`, so a hidden result looks the same as no search.
 */
import { useState } from 'react';
import { longToastMs, usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { imApi } from '@/service';
import { pendingFriendApplyStore } from '@/session';
import { AppBarButton, EmptyNote, Page, SearchBar, Spinner, VemoCellGroup, VemoToast } from '@/ui';
import { AccountSearch, shownOf } from './AccountSearch';
import { FoundPersonCell } from './FoundPersonCell';
import shared from './friends.module.css';
import { isAccountId, normalizeQuery } from './normalizeQuery';

export default function AccountSearchPage() {
  const page = usePage();
  const finder = usePageState(
    () =>
      new AccountSearch({
        api: imApi,
        pending: pendingFriendApplyStore,
        toast: (message) => VemoToast.show(message, longToastMs),
      }),
  );
  const [text, setText] = useState('');

  const change = (value: string) => {
    setText(value);
    finder.changeTo(normalizeQuery(value));
  };
  const search = () => {
    const query = normalizeQuery(text);
    // A full account ID replaces the typed text with its normalized form, while other queries
    // leave the field as it was.
    if (isAccountId(query)) setText(query);
    void finder.search(query);
  };
  return (
    <Page
      header={
        <SearchBar
          hint="澜朵号 / 手机号"
          value={text}
          onChange={change}
          onSubmit={search}
          onBack={page.back}
          action={text.trim() ? undefined : <AppBarButton onClick={() => page.close()}>取消</AppBarButton>}
        />
      }
    >
      <Results finder={finder} />
    </Page>
  );
}

function Results({ finder }: { finder: AccountSearch }) {
  const { people, loading } = useStore(finder, shownOf);
  // Loading is checked first, because during a repeated search `people` still holds the previous
  // list.
  if (loading)
    return (
      <div className={shared.waiting}>
        <Spinner />
      </div>
    );
  // Null stands for no result to show, so the hint returns. An empty list means that the search
  // ran and found nobody.
  if (!people) return <p className={shared.hint}>可输入完整澜朵号（如 zr38291047），或仅输入后 8 位数字。</p>;
  if (people.length === 0)
    return <EmptyNote>{'未找到用户\n请确认澜朵号是否正确，或对方是否允许通过澜朵号添加'}</EmptyNote>;
  return (
    <div className={shared.people}>
      <VemoCellGroup margin="0">
        {people.map((user) => (
          <FoundPersonCell
            key={user.id}
            user={user}
            onAsk={(asked) => void finder.ask(asked)}
            onTap={() => void nav.open('friend-profile', { user, source: 'account' })}
          />
        ))}
      </VemoCellGroup>
    </div>
  );
}
