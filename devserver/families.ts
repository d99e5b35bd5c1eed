import { accounts } from './accounts';
import { clientSettings } from './clientSettings';
import { profileExtras } from './profileExtras';
import { registration } from './registration';
import type { Family } from './Service';
import { wallet } from './wallet';

/** Every subject the service answers for, in the order in which their sample data builds up. */
export const families: Family[] = [accounts, registration, profileExtras, clientSettings, wallet];
