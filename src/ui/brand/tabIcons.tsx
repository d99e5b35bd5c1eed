/*
 * Gives four icons of the shared set a second name; both names draw the same component.
 */
import { ChatsIcon, ContactsIcon, DiscoverIcon, type IconView, MeIcon } from '../icons';

export const VemoChatTabIcon: IconView = ChatsIcon;
export const VemoContactsTabIcon: IconView = ContactsIcon;
export const VemoDiscoverTabIcon: IconView = DiscoverIcon;
export const VemoMeTabIcon: IconView = MeIcon;
