export { pickDocument } from './pickDocument';
