// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { listenForTaps } from './listenForTaps';

/** Each step is a key with what its finger does: "+" comes down, ">" slides off, "-" lifts. */
it.each([
  ['two thumbs in turn', '1+ 2+ 1- 3+ 2- 3-', '123'],
  ['the later finger lifting first', '1+ 2+ 2- 1-', '12'],
  ['one that slides off its key', '1+ 2+ 1> 2- 1-', '2'],
  ['the amount’s last digit together with the button that sends it off', '1+ 付+ 付- 1-', '1付'],
  ['a thumb that only rests on that button', '付+ 1+ 1- 付> 付-', '1'],
  ['a button that another page comes over', '付+ covered 付-', ''],
])('hears %s', (_what, steps, heard) => {
  const button = (label: string, type = 'button') => `<button type="${type}">${label}</button>`;
  document.body.innerHTML = `<section>${[...'123'].map((key) => button(key)).join('')}${button('付', 'submit')}</section>`;
  const page = document.querySelector('section')!;
  const keys = [...page.querySelectorAll('button')];
  // Each key lies 100 px beside the last one.
  vi.spyOn(document, 'elementFromPoint').mockImplementation((x) => keys[x / 100] ?? null);
  let clicked = '';
  page.addEventListener('click', ({ target }) => {
    clicked += (target as Element).textContent;
  });
  const stop = listenForTaps(page);
  const resting = new Set<number>();
  const types: Record<string, string> = { '+': 'touchstart', '>': 'touchmove', '-': 'touchend' };
  for (const step of steps.split(' ')) {
    const identifier = keys.findIndex(({ textContent }) => textContent === step[0]);
    if (identifier < 0) {
      page.setAttribute('aria-hidden', 'true');
      continue;
    }
    if (step[1] === '+') resting.add(identifier);
    if (step[1] === '-') resting.delete(identifier);
    const touch = { identifier, clientX: identifier * 100, clientY: step[1] === '>' ? 50 : 0 };
    const touches = [...resting].map((finger) => ({ identifier: finger }));
    const event = new Event(types[step[1]!]!, { cancelable: true });
    dispatchEvent(Object.assign(event, { touches, changedTouches: [touch] }));
  }
  stop();
  expect(clicked).toBe(heard);
});
