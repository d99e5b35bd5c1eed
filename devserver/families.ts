import { accounts } from './accounts';
import { clientSettings } from './clientSettings';
import { conversations } from './conversations';
import { favorites } from './favorites';
import { friends } from './friends';
import { groupCheckin } from './groupCheckin';
import { groupJoining } from './groupJoining';
import { groupMembers } from './groupMembers';
import { groups } from './groups';
import { groupTasks } from './groupTasks';
import { history } from './history';
import { profileExtras } from './profileExtras';
import { recall } from './recall';
import { registration } from './registration';
import type { Family } from './Service';
import { sampleChats } from './sampleChats';
import { search } from './search';
import { sending } from './sending';
import { wallet } from './wallet';

/** Every subject the service answers for, in the order in which their sample data builds up. */
export const families: Family[] = [
  accounts,
  registration,
  profileExtras,
  clientSettings,
  wallet,
  friends,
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
  sampleChats,
];
