/** What the sign-in pages ask of higher rooms. Each answer is harmless until its room fills it. */
export const signinSlots = {
  /** The invite code of whoever brought the new user here, or an empty text. Must not fail. */
  findInviteCode: async (): Promise<string> => '',
  /** Called once that code has been used. */
  forgetInviter: async (): Promise<void> => {},
};
