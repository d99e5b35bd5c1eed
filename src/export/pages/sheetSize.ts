/** In the pixels of the drawn pictures. */
export const sheetWidth = 975;
export const sheetHeight = 1380;
