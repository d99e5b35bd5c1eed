const flyMs = 420;
const jumpMs = 380;

/** Lets an emoji fly in an arc from the finger to the chips, where its own chip then jumps. */
export async function flyEmoji(
  emoji: string,
  from: { x: number; y: number },
  target: HTMLElement,
): Promise<void> {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  const { left, top, width } = target.getBoundingClientRect();
  const page = document.body.getBoundingClientRect();
  const to = { x: left + width / 2, y: top + 10 };
  const peak = Math.min(from.y, to.y) - 48;
  const flying = document.createElement('span');
  flying.textContent = emoji;
  Object.assign(flying.style, {
    position: 'fixed',
    top: '-14px',
    left: `${-14 - page.left}px`,
    zIndex: '1000',
    fontSize: '28px',
    lineHeight: '1',
    pointerEvents: 'none',
  });
  document.body.append(flying);
  const steps = Array.from({ length: 13 }, (_, step) => {
    const share = step / 12;
    const x = from.x + (to.x - from.x) * share;
    const y = (1 - share) ** 2 * from.y + 2 * (1 - share) * share * peak + share ** 2 * to.y;
    return { transform: `translate(${x}px, ${y}px) scale(${1.8 - 0.8 * share})` };
  });
  const flight = flying.animate(steps, { duration: flyMs, easing: 'cubic-bezier(0.645, 0.045, 0.355, 1)' });
  await flight.finished.catch(() => {});
  flying.remove();
  const chip = [...target.querySelectorAll<HTMLElement>('[data-emoji]')].find(
    (element) => element.dataset.emoji === emoji,
  );
  chip?.animate([{ scale: 1 }, { scale: 1.28, offset: 0.45 }, { scale: 1 }], jumpMs);
}
