/*
 * Draws the prizes as equal fields of a disc and turns it by a CSS transition, whose end is
 * reported through onRest. What is won is decided elsewhere and arrives as the rotation.
 */
import css from './PrizeWheel.module.css';

interface PrizeWheelProps {
  prizes: readonly string[];
  /** In turns, clockwise. */
  rotation: number;
  isDisabled: boolean;
  onTurn: () => void;
  onRest: () => void;
}

export function PrizeWheel({ prizes, rotation, isDisabled, onTurn, onRest }: PrizeWheelProps) {
  // In degrees: with 8 prizes each field takes 45, so the second spans 45 to 90 and its label is
  // turned by 67.5.
  const share = 360 / prizes.length;
  const fields = prizes.map(
    (_, index) => `${index % 2 ? '#ffe3b8' : '#fff4dd'} ${index * share}deg ${(index + 1) * share}deg`,
  );
  return (
    <div className={css.wheel}>
      <div
        className={css.disc}
        style={{ background: `conic-gradient(${fields.join()})`, transform: `rotate(${rotation}turn)` }}
        onTransitionEnd={onRest}
      >
        {prizes.map((prize, index) => (
          <span key={prize} style={{ transform: `rotate(${(index + 0.5) * share}deg)` }}>
            {prize}
          </span>
        ))}
      </div>
      <button type="button" className={css.turn} disabled={isDisabled} onClick={onTurn}>
        抽奖
      </button>
    </div>
  );
}
