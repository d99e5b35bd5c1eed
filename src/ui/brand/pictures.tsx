/*
 * Draws two pictures: the app's icon from an image file, and a blossom made by turning one petal
 * path around the centre in steps of 72 degrees.
 */
import { useState } from 'react';
import { AppsIcon } from '../icons';

/** The app's own icon. */
export function AppLogo({ size, radius }: { size: number; radius: number }) {
  const [isMissing, setMissing] = useState(false);
  // Once loading has failed, the fallback stays until the component is mounted anew. It is smaller
  // than the picture: size 50 gives an icon of 30.
  if (isMissing) return <AppsIcon size={size * 0.6} />;
  return (
    <img
      src="/icon.svg"
      alt="澜朵"
      draggable={false}
      style={{ width: size, height: size, flex: 'none', borderRadius: radius, objectFit: 'cover' }}
      onError={() => setMissing(true)}
    />
  );
}

const petals = [
  ['#ff6b6b', 0],
  ['#ffb02e', 72],
  ['#2ec27e', 144],
  ['#2d9bf0', 216],
  ['#9b6bf2', 288],
] as const;

/** The sign of the moments feed: the blossom of the app's icon in five colours. */
export function DiscoverPullPicture({ size }: { size: number }) {
  // The view box runs from 76 to 436, so its middle is 256, the point the petals turn about.
  return (
    <svg width={size} height={size} viewBox="76 76 360 360" style={{ flex: 'none' }} aria-hidden="true">
      {petals.map(([color, turn]) => (
        <path
          key={color}
          d="M256 248C206 214 186 172 196 138c9-31 36-46 60-46s51 15 60 46c10 34-10 76-60 110Z"
          fill={color}
          transform={`rotate(${turn} 256 256)`}
        />
      ))}
      <circle cx="256" cy="256" r="36" fill="#fff" />
    </svg>
  );
}
