/** What is done with codes, by rooms above this one. */
export const codeSlots = {
  /** Opens what a code stands for. */
  openCode: async (_text: string): Promise<void> => {},
};
