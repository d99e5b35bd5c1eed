export { ChatImagePrepare } from './ChatImagePrepare';
