/*
 * Lists the registered users among the phone book's contacts, with a row for each that can send a
 * friend request or, for a friend, open the profile. The page builds one PhoneMatches out of the
 * app's services, and Matches draws whatever state that holds: a message with a retry, a spinner,
 * an empty note or the rows. The model starts its first load when it is entered, so load is called
 * here only for a retry.
 */
import { longToastMs, usePageState, useStore } from '@/base';
import { nav } from '@/nav';
import { phoneBook } from '@/platform';
import { imApi } from '@/service';
import { pendingFriendApplyStore } from '@/session';
import { Button, EmptyNote, Page, Spinner, VemoCellGroup, VemoToast } from '@/ui';
import { FoundPersonCell } from './FoundPersonCell';
import css from './friends.module.css';
import { PhoneMatches } from './PhoneMatches';

export default function PhoneContactsPage() {
  const matches = usePageState(
    () =>
      new PhoneMatches({
        api: imApi,
        phoneBook,
        pending: pendingFriendApplyStore,
        toast: (message) => VemoToast.show(message, longToastMs),
      }),
  );
  return (
    <Page title="手机联系人">
      <Matches matches={matches} />
    </Page>
  );
}

function Matches({ matches }: { matches: PhoneMatches }) {
  const { people, loading, message } = useStore(matches, (state) => state);
  // A retry shows the spinner in place of the old message, even while that message is still in the
  // state.
  if (message && !loading)
    return (
      <div className={css.note}>
        {message}
        <Button look="text" onClick={() => void matches.load()}>
          重试
        </Button>
      </div>
    );
  // Null people means no result yet, while an empty array is a result, so this test has to come
  // before the one for the length.
  if (!people || loading)
    return (
      <div className={css.waiting}>
        <Spinner />
      </div>
    );
  if (people.length === 0) return <EmptyNote>通讯录中没有已注册澜朵的好友</EmptyNote>;
  return (
    <div className={css.people}>
      <VemoCellGroup margin="0">
        {people.map((user) => (
          <FoundPersonCell
            key={user.id}
            user={user}
            onAsk={(asked) => void matches.ask(asked)}
            onTap={user.relation === 'friend' ? () => void nav.open('friend-profile', { user }) : undefined}
          />
        ))}
      </VemoCellGroup>
    </div>
  );
}
