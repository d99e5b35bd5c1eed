export { complainAbout } from './complainAbout';
export { directory } from './directory';
export { publicNameOf } from './publicNameOf';
export { userCardOf } from './userCardOf';
