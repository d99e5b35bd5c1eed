import type { ReactNode } from 'react';
import { ChevronRightIcon, FeatureUpdateDot, QrIcon, VemoAvatar } from '@/ui';
import css from './rows.module.css';
import { VipDiamond } from './VipDiamond';

interface MeTileProps {
  icon: (props: { size: number; color?: string }) => ReactNode;
  color?: string;
  title: string;
  value?: string;
  /** Whose red dot stands beside the title. */
  feature?: string;
  onTap: () => void;
}

export function MeTile({ icon: Icon, color, title, value, feature, onTap }: MeTileProps) {
  return (
    <button type="button" className={css.tile} onClick={onTap}>
      <Icon size={24} color={color} />
      <span className={css.title}>
        {title}
        {feature && <FeatureUpdateDot featureKey={feature} />}
      </span>
      {value && <span className={css.value}>{value}</span>}
      <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
    </button>
  );
}

interface ProfileHeaderProps {
  name: string;
  account: string;
  signature: string;
  avatar: string;
  isVip: boolean;
  onTap: () => void;
  /** Without it there is no button for the user's code. */
  onQrTap?: () => void;
}

export function ProfileHeader(props: ProfileHeaderProps) {
  const { name, account, signature, avatar, isVip, onTap, onQrTap } = props;
  return (
    <div className={css.header}>
      <button type="button" className={css.card} aria-label={`${name}，个人信息`} onClick={onTap}>
        <VemoAvatar name={name} avatar={avatar} size={64} />
        <span className={css.texts}>
          <span className={css.name}>
            <b>{name}</b>
            {isVip && <i>VIP</i>}
          </span>
          <span className={css.account}>澜朵号：{account}</span>
          {signature && <span className={css.signature}>{signature}</span>}
        </span>
        <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
      </button>
      {onQrTap && (
        <button type="button" className={css.code} aria-label="我的二维码" onClick={onQrTap}>
          <QrIcon size={22} />
          <span>
            <FeatureUpdateDot featureKey="me_qr" />
          </span>
        </button>
      )}
    </div>
  );
}

interface VipRowProps {
  /** Undefined while nobody knows: then nothing is offered, and nothing said. */
  isVip: boolean | undefined;
  expireText: string;
  onTap: () => void;
}

export function VipRow({ isVip, expireText, onTap }: VipRowProps) {
  return (
    <button
      type="button"
      className={`${css.tile} ${css.vip}`}
      data-member={isVip || undefined}
      onClick={onTap}
    >
      <VipDiamond />
      <span className={css.title}>
        {isVip === undefined ? '澜朵会员' : isVip ? '已开通 VIP' : '开通 VIP'}
        <FeatureUpdateDot featureKey="me_vip" />
      </span>
      <span className={css.value}>{isVip === false ? '去开通' : expireText}</span>
      <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
    </button>
  );
}
