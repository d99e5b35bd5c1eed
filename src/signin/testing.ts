export const mobile = '13800138000';

/** The state of a page that is on the screen. */
export function shown<State extends { enter(): void }>(state: State): State {
  state.enter();
  return state;
}
