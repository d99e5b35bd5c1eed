/** What contacts ask of higher rooms. */
export const contactSlots = {
  /** Lets the user choose how to call somebody. */
  showCallMediaSheet: (_peer: { uid: number; name: string; avatar: string }): void => {},
};
