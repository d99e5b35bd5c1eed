import type { GroupInfo } from '@/service';
import type { Packet } from '../link/ImClient';
import { changesGroup } from './GroupQuestions';
import { groupAvatars } from './homeAvatars';
import { mergeAnswer, reuseKnown } from './mergeAnswer';
import { type ListParts, ServiceList } from './ServiceList';

interface GroupListState {
  groups: readonly GroupInfo[];
  /** Whether the service has told them. Undefined until it has first answered, or failed to. */
  isGroupListKnown: boolean | undefined;
  /** Groups that the user is no longer in while a page of them is open, each with the service's reason. */
  ended: ReadonlyMap<string, string>;
}

const idOf = ({ groupId }: GroupInfo) => groupId;

/** The groups that the signed-in user is in. */
export class GroupList extends ServiceList<GroupListState> {
  constructor(parts: ListParts) {
    super('groupList', parts, { groups: [], isGroupListKnown: undefined, ended: new Map() });
  }

  /** Without a reason the user is in the group, perhaps again. */
  setEnded(groupId: string, reason: string): void {
    const { ended } = this.state;
    if ((ended.get(groupId) ?? '') === reason) return;
    const next = new Map(ended).set(groupId, reason);
    if (!reason) next.delete(groupId);
    this.update({ ended: next });
  }

  readonly onPacket = (packet: Packet): void => {
    if (changesGroup(packet)) void this.refresh();
  };

  protected async load(isCurrent: () => boolean): Promise<void> {
    const { api, clock } = this.parts;
    const asked = this.state.groups;
    try {
      const answer = await reuseKnown(await api.groupList(), asked, idOf, clock);
      if (!isCurrent()) return;
      const groups = mergeAnswer({ idOf, asked, known: this.state.groups, answer });
      this.update({ groups, isGroupListKnown: true });
      this.warmFaces(groupAvatars(groups));
    } catch (error) {
      if (isCurrent()) this.update({ isGroupListKnown: this.state.isGroupListKnown ?? false });
      throw error;
    }
  }
}
