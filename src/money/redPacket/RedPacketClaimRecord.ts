import { intOf, intOrNone, isMap, type JsonMap, type JsonValue, lineOf, textOf } from '@/base';

/** What one person got of a red packet. */
export interface RedPacketClaimRecord {
  uid: number;
  fen: number;
  nickname: string;
  avatar: string;
  /** As the service wrote it. */
  claimedAt: string;
}

/** In the service's order, without what names nobody. */
export function parseClaims(value: JsonValue | undefined): RedPacketClaimRecord[] {
  if (!Array.isArray(value)) return [];
  return value.filter(isMap).flatMap((claim) => {
    const uid = intOf(claim.uid);
    if (uid < 1) return [];
    return {
      uid,
      fen: intOf(claim.fen ?? claim.amount_fen),
      nickname: lineOf(claim.nickname ?? claim.name).trim(),
      avatar: textOf(claim.avatar),
      claimedAt: textOf(claim.claimed_at),
    };
  });
}

/** Fills in what the service left out, from the members of the packet's group. */
export function withMembers(
  claims: readonly RedPacketClaimRecord[],
  members: readonly JsonMap[],
): RedPacketClaimRecord[] {
  const known = new Map(
    members.map((member) => {
      const user = isMap(member.user) ? member.user : {};
      const name = lineOf(member.nickname).trim() || lineOf(user.nickname ?? user.username).trim();
      return [intOrNone(member.user_id), { name, avatar: textOf(user.avatar) }];
    }),
  );
  return claims.map((claim) => {
    const member = known.get(claim.uid);
    return {
      ...claim,
      nickname: claim.nickname || (member?.name ?? ''),
      avatar: claim.avatar || (member?.avatar ?? ''),
    };
  });
}
