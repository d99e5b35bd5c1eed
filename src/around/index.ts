export { around } from './around';
export { publicNameOf } from './publicNameOf';
export { userCardOf } from './userCardOf';
