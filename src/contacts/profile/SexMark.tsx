/*
 * Turns free-form text about a person's sex into a small coloured icon, matching a Chinese word, a
 * digit, a letter or the English word.
 */
import { icon } from '@/ui';

const MaleIcon = icon('M15 14a5 5 0 1 1-10 0 5 5 0 0 1 10 0ZM13.5 10.5L19 5M14.5 5H19v4.5');
const FemaleIcon = icon('M17 9a5 5 0 1 1-10 0 5 5 0 0 1 10 0ZM12 14v7M9 18h6');

/** Nothing for a sex that nobody gave. */
export function SexMark({ sex }: { sex: string }) {
  const text = sex.trim();
  if (['男', '1', 'm'].includes(text) || text.toLowerCase() === 'male')
    return <MaleIcon size={16} color="var(--vemo-link-color)" />;
  if (['女', '2', 'f'].includes(text) || text.toLowerCase() === 'female')
    return <FemaleIcon size={16} color="var(--vemo-badge)" />;
  // Unrecognised text, such as "0", also ends here and draws nothing.
  return null;
}
