export { ChatLinkOpener } from './ChatLinkOpener';
