/** What the user's own pages ask of rooms that they can't import. */
export const meSlots = {
  /** What was exported of the user's chats. */
  exportRecords: {
    subscribe: (_listener: () => void): (() => void) => {
      return () => {};
    },
    count: (): number => 0,
    /** With `isForced` also what is known already. Never fails. */
    load: async (_uid: number, _isForced: boolean): Promise<void> => {},
  },
};
