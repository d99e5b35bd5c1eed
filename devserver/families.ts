import { accounts } from './accounts';
import type { Family } from './Service';

/** Every subject the service answers for, in the order in which their sample data builds up. */
export const families: Family[] = [accounts];
