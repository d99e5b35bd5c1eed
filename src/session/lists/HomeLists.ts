/*
 * Builds the signed-in user's four lists from one set of parts and runs them as a unit. Pushed
 * packets reach the lists through `listen`, and a change in any list but the requests starts a
 * timer that saves a snapshot. For a change of user, `kept` reads a snapshot and `startOver` shows
 * it. `keep` saves under whatever id `viewerUid` gives at that moment, so it has to run while the
 * lists and that id belong together.
 */
import { debugLog, Timer } from '@/base';
import type { Preferences } from '@/platform';
import type { HomeSnapshot, HomeSnapshotCache } from '../caches/HomeSnapshotCache';
import { FileTransferHelper } from '../fileTransfer';
import { sessionEpoch } from '../sessionResets';
import { sessionSlots } from '../sessionSlots';
import { ConversationList } from './ConversationList';
import { ConversationPackets, type ConversationPacketsParts } from './ConversationPackets';
import { sortConversations } from './conversationOrder';
import { Deletions } from './Deletions';
import { FriendList } from './FriendList';
import { FriendRequests } from './FriendRequests';
import { GroupList } from './GroupList';
import { GroupQuestions } from './GroupQuestions';
import { conversationAvatars, friendAvatars, groupAvatars } from './homeAvatars';

const persistDelayMs = 450;

interface HomeListsParts extends ConversationPacketsParts {
  preferences: Preferences;
  snapshots: HomeSnapshotCache;
}

/** The lists that follow the signed-in user, together: refreshed, kept on the device, and handed on to the next one. */
export class HomeLists {
  readonly conversations: ConversationList;
  readonly friends: FriendList;
  readonly requests: FriendRequests;
  readonly groups: GroupList;
  readonly deletions: Deletions;
  private readonly listeners;
  private readonly persist: Timer;

  constructor(private readonly parts: HomeListsParts) {
    this.conversations = new ConversationList(parts);
    this.friends = new FriendList(parts);
    this.requests = new FriendRequests(parts);
    this.groups = new GroupList(parts);
    this.deletions = new Deletions(parts, () => this.conversations.refreshSoon());
    this.persist = new Timer(parts.clock);
    // Entering a group can change both the group list and the conversations, so an answered
    // question refreshes the two together.
    const refreshGroups = async () => {
      await Promise.all([this.groups.refresh(), this.conversations.refresh()]);
    };
    this.listeners = [
      new ConversationPackets(parts, this.conversations, this.deletions, this),
      this.friends,
      this.requests,
      this.groups,
      new GroupQuestions(parts.api, refreshGroups),
    ];
    // The requests are left out because a snapshot has no place for them.
    for (const list of [this.conversations, this.friends, this.groups])
      list.subscribe(() => this.persist.start(persistDelayMs, () => this.keep()));
  }

  /** Follows what the service pushes until the result is called. */
  listen(): () => void {
    // Takes the handler off its object, so each `onPacket` has to be a bound function such as an
    // arrow field; a plain method would lose `this`.
    const stops = this.listeners.map(({ onPacket }) => this.parts.im.onPacket(onPacket));
    return () => {
      for (const stop of stops) stop();
    };
  }

  async refresh(): Promise<void> {
    await Promise.all(this.all.map((list) => list.refresh()));
  }

  /** Two seconds after the last call, so that a burst of messages asks once. */
  refreshSoon(): void {
    for (const list of this.all) list.refreshSoon();
  }

  /** The lists that the device has kept of a user. */
  async kept(uid: number): Promise<HomeSnapshot> {
    const { conversations, friends, groups } = await this.parts.snapshots.ensureLoaded(uid);
    sessionSlots.warmAvatars([
      ...conversationAvatars(conversations),
      ...friendAvatars(friends),
      ...groupAvatars(groups),
    ]);
    // Titles are set before sorting, so the order is worked out on the rows as they will be shown.
    const rows = sortConversations(FileTransferHelper.rewriteTitles(conversations, uid));
    return { conversations: rows, friends, groups };
  }

  /** Shows the lists of another user, or of nobody. */
  startOver({ conversations, friends, groups }: HomeSnapshot = noLists): void {
    this.conversations.startOver({ conversations });
    // An empty snapshot may just mean that nothing was kept, so it doesn't count as knowing the
    // friends, and nobody is taken for a stranger yet.
    this.friends.startOver({ friends, isFriendListKnown: friends.length > 0 });
    this.requests.startOver();
    this.groups.startOver({ groups });
  }

  /** Keeps the lists for the next time. */
  keep(): void {
    // This save covers what the pending one was for.
    this.persist.cancel();
    const { conversations } = this.conversations.state;
    const { friends } = this.friends.state;
    const { groups } = this.groups.state;
    void this.parts.snapshots.saveAll(this.parts.viewerUid(), conversations, friends, groups);
  }

  /** Creates the file-transfer conversation on the service, once per user and device. */
  async seedFileHelper(): Promise<void> {
    const { api, preferences, viewerUid } = this.parts;
    const uid = viewerUid();
    const epoch = sessionEpoch();
    const seededKey = `file_helper_fh_seeded_${uid}`;
    const isListed = this.conversations.findConversation(FileTransferHelper.conversationIdFor(uid));
    // A user id below 1 means that nobody is signed in. The flag keeps the conversation from being
    // created again when it is missing from the list.
    if (uid < 1 || isListed || preferences.getBoolean(seededKey)) return;
    try {
      const row = await api.openFileHelper();
      // The user may have changed during the request, and the row must not land in the next one's
      // list. The flag is still set, since its key holds the id from before the wait: user 7 gets
      // `file_helper_fh_seeded_7`.
      if (epoch === sessionEpoch()) this.conversations.addRow(row);
      await preferences.set(seededKey, true);
    } catch (error) {
      // The flag stays unset after a failed request, so a later call tries again.
      debugLog('[im]', 'seed file helper:', error);
    }
  }

  private get all() {
    return [this.conversations, this.friends, this.requests, this.groups];
  }
}

const noLists: HomeSnapshot = { conversations: [], friends: [], groups: [] };
