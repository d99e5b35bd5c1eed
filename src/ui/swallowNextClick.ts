/** To be called as a mouse drag ends: the click that follows belongs to the drag, not to what lies under the mouse. */
export function swallowNextClick(element: HTMLElement): void {
  element.addEventListener('click', swallow, { capture: true, once: true });
  setTimeout(() => element.removeEventListener('click', swallow, { capture: true }));
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
