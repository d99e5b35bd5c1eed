import { memo, useRef, useState } from 'react';
import { clamp } from '@/base';
import css from './Avatar.module.css';
import { isBadAvatar } from './AvatarCache';
import { colorFor, letterFor } from './letterFace';
import { useImage } from './useImage';

interface VemoAvatarProps {
  name: string;
  /** A media value, or the path of one of the app's own pictures beginning with "assets/". */
  avatar: string;
  size: number;
  group?: boolean;
  round?: boolean;
}

/** A person's or group's picture; without one, a coloured tile with a letter. */
export const VemoAvatar = memo(function VemoAvatar(props: VemoAvatarProps) {
  const { name, avatar, size, group = false, round = false } = props;
  const asset = avatar.trim().startsWith('assets/') ? `/${avatar.trim()}` : undefined;
  const [missingAsset, setMissingAsset] = useState<string>();
  const box = useRef<HTMLSpanElement>(null);
  const image = useImage(asset || isBadAvatar(avatar) ? '' : avatar, box);
  const address = asset ?? image.address;
  const hasPicture = asset ? asset !== missingAsset : image.state !== 'failed';
  const radius = round ? size / 2 : clamp(size * 0.1, 4, 6);
  return (
    <span
      ref={box}
      className={css.avatar}
      style={{
        width: size,
        height: size,
        borderRadius: radius,
        fontSize: size * (group ? 0.42 : 0.4),
        background: hasPicture ? undefined : colorFor(name),
      }}
    >
      {!hasPicture && (group ? '群' : letterFor(name))}
      {hasPicture && address && (
        <img
          className={css.picture}
          src={address}
          alt=""
          draggable={false}
          onError={() => (asset ? setMissingAsset(asset) : image.onError())}
        />
      )}
    </span>
  );
});

/** A group's own picture, or "群" in the colour of its name. */
export function GroupAvatar({ name, avatar, size }: Pick<VemoAvatarProps, 'name' | 'avatar' | 'size'>) {
  return <VemoAvatar name={name} avatar={avatar} size={size} group />;
}
