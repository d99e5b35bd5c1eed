/**
 * Draws the cover as inline SVG without any state, painting from back to front: the red ground, a
 * pale disc and a gold ring, the blossom, and the waves along the bottom. The blossom is one petal
 * repeated at these five angles, a full turn in steps of 72 degrees.
 */
const petals = [0, 72, 144, 216, 288];

/** The picture on every red packet: a blossom over the waves, in gold on red. */
export function RedPacketCover({ className }: { className?: string }) {
  // With slice the drawing fills whatever box the class gives it and is cropped evenly where the
  // proportions differ. The petal is drawn upwards from the origin, and its group moves the origin
  // to the ring's centre, so each rotation turns about the middle of the blossom.
  return (
    <svg className={className} viewBox="0 0 390 312" preserveAspectRatio="xMidYMid slice" aria-hidden="true">
      <defs>
        <linearGradient id="packet-red" x2="0" y2="1">
          <stop stopColor="#e8503f" />
          <stop offset="1" stopColor="#c22f28" />
        </linearGradient>
        <linearGradient id="packet-gold" x2="1" y2="1">
          <stop stopColor="#ffe9a8" />
          <stop offset="1" stopColor="#e3ab45" />
        </linearGradient>
        <pattern id="packet-waves" width="60" height="30" patternUnits="userSpaceOnUse">
          <g fill="none" stroke="#f7cf7a" strokeWidth="1.4">
            {[28, 20, 12].map((radius) => (
              <circle key={radius} cx="30" cy="30" r={radius} />
            ))}
            {[28, 20, 12].flatMap((radius) =>
              [0, 60].map((x) => <circle key={`${x}-${radius}`} cx={x} cy="45" r={radius} />),
            )}
          </g>
        </pattern>
      </defs>
      <rect width="390" height="312" fill="url(#packet-red)" />
      <circle cx="195" cy="140" r="92" fill="#ffffff" opacity="0.07" />
      <circle cx="195" cy="140" r="70" fill="none" stroke="url(#packet-gold)" strokeWidth="2" opacity="0.7" />
      <g transform="translate(195 140)" fill="url(#packet-gold)">
        {petals.map((turn) => (
          <path
            key={turn}
            d="M0 -5C-16 -16 -21 -30 -17 -42Q-13 -54 0 -54T17 -42C21 -30 16 -16 0 -5Z"
            transform={`rotate(${turn})`}
          />
        ))}
        <circle r="9" fill="#c93a30" />
      </g>
      <path d="M0 252Q98 212 195 244T390 232V312H0Z" fill="#a92520" />
      <path d="M0 252Q98 212 195 244T390 232V312H0Z" fill="url(#packet-waves)" opacity="0.45" />
    </svg>
  );
}
