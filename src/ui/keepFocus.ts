/** For `onMouseDown`: the press leaves the focus, and with it the keyboard, with the text field. */
export function keepFocus(event: { preventDefault(): void }): void {
  event.preventDefault();
}
