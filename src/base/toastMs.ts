/** How long a toast stays: a word on what was done, and a text that has to be read. */
export const toastMs = 1800;
export const longToastMs = 4000;
