/*
 * Joins the service's subjects into one record and turns such a record into a lookup from
 * operation name to operation. Each family brings its parts under operations, openOperations or
 * packets, and collect merges the kinds it is asked for into a single map. It takes the record as
 * a parameter, so it works just as well on a small one made for a test.
 */
import { accounts } from './accounts/accounts';
import { profileExtras } from './accounts/profileExtras';
import { registration } from './accounts/registration';
import { calls } from './calls/calls';
import { conversations } from './chats/conversations';
import { favorites } from './chats/favorites';
import { history } from './chats/history';
import { recall } from './chats/recall';
import { search } from './chats/search';
import { sending } from './chats/sending';
import { findPeople } from './friends/findPeople';
import { friendApplies } from './friends/friendApplies';
import { friends } from './friends/friends';
import { groupCheckin } from './groups/groupCheckin';
import { groupJoining } from './groups/groupJoining';
import { groupMembers } from './groups/groupMembers';
import { groups } from './groups/groups';
import { groupTasks } from './groups/groupTasks';
import { places } from './maps/places';
import { inviteRewards } from './membership/inviteRewards';
import { invites } from './membership/invites';
import { vip } from './membership/vip';
import { moments } from './moments/moments';
import { bankCards } from './money/bankCards';
import { cashInAndOut } from './money/cashInAndOut';
import { identity } from './money/identity';
import { payPassword } from './money/payPassword';
import { redPackets } from './money/redPackets';
import { transfers } from './money/transfers';
import { wallet } from './money/wallet';
import { reports } from './reports/reports';
import type { Family, Operation } from './Service';
import { desktopLogin } from './security/desktopLogin';
import { minorMode } from './security/minorMode';
import { appUpdates } from './settings/appUpdates';
import { clientSettings } from './settings/clientSettings';
import { links } from './settings/links';
import { policies } from './settings/policies';

/**
 * Every subject the service answers for, in the order in which their sample data builds up. The names stand in the
 * database beside the versions of the tables.
 */
export const families: Record<string, Family> = {
  accounts,
  registration,
  desktopLogin,
  minorMode,
  profileExtras,
  clientSettings,
  appUpdates,
  links,
  policies,
  vip,
  invites,
  inviteRewards,
  wallet,
  payPassword,
  identity,
  bankCards,
  cashInAndOut,
  redPackets,
  transfers,
  friends,
  friendApplies,
  findPeople,
  groups,
  groupMembers,
  groupJoining,
  groupCheckin,
  groupTasks,
  conversations,
  sending,
  history,
  recall,
  search,
  favorites,
  calls,
  places,
  reports,
  moments,
};

/** All operations of a kind by name. Two families that claim one name are a mistake that no caller would see. */
export function collect(
  from: Record<string, Family>,
  ...kinds: ('operations' | 'openOperations' | 'packets')[]
): Map<string, Operation> {
  const collected = new Map<string, Operation>();
  for (const [family, parts] of Object.entries(from)) {
    // A family without a kind counts as having none of it: one that holds only packets adds
    // nothing when operations are asked for.
    for (const [name, operation] of kinds.flatMap((kind) => Object.entries(parts[kind] ?? {}))) {
      // Names must be unique across all kinds of one call, within a family too. A name that stands
      // in operations and in packets therefore clashes only when both are collected together. The
      // error names the later family, the one that came upon a name already taken; without it, the
      // later operation would silently replace the earlier.
      if (collected.has(name)) throw new Error(`${family} repeats the operation "${name}"`);
      collected.set(name, operation);
    }
  }
  return collected;
}
