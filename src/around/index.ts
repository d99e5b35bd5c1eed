export { around } from './around';
export { complainAbout } from './complainAbout';
export { publicNameOf } from './publicNameOf';
export { userCardOf } from './userCardOf';
