/*
 * Maps balance, transfers, red packets and bank cards onto requests, with amounts and passwords
 * handed through as given. Recharging and withdrawing have status calls of their own, which ask by
 * order number; transfers and packets are followed up by their ids. When the outcome of a payment
 * didn't arrive, `orderStatus` asks by the `requestId` it was sent with, so the caller must hold
 * on to that id before paying. Most replies come back as plain objects, and absent data as an
 * empty one.
 */
import { intOf } from '@/base';
import type { ApiClient } from '../ApiClient';
import { listOfMaps, mapResult, nothing } from '../results';

/**
 * The wallet. Amounts are whole fen; the pay password is passed on and never kept. A payment asked for again under the
 * same `requestId` is made once.
 */
export const walletOperations = (api: ApiClient) => ({
  // Unwraps the amount for the caller: { balance_fen: 1250 } gives 1250, which is 12.50 yuan.
  walletBalance: () => api.get('/api/im/wallet/balance', {}, (data) => intOf(mapResult(data).balance_fen)),

  walletLedger: (limit: number) => api.get('/api/im/wallet/ledger', { limit }, listOfMaps),

  walletPrefs: () => api.get('/api/im/wallet/prefs', {}, mapResult),

  /** Says "paid", "refused" or "unknown" under each id, and pays nothing. */
  orderStatus: (requestIds: readonly string[]) =>
    api.post('/api/im/wallet/order/status', { request_ids: [...requestIds] }, mapResult),

  payPasswordStatus: () => api.get('/api/im/wallet/pay_password/status', {}, mapResult),

  setPayPassword: (password: string) => api.post('/api/im/wallet/pay_password/set', { password }, mapResult),

  resetPayPassword: (password: string) =>
    api.post('/api/im/wallet/pay_password/reset', { password }, mapResult),

  /** `purpose` is what the password opens, once; a payment carries its password itself. */
  verifyPayPassword: (password: string, purpose?: 'pay_password' | 'card_number') =>
    api.post('/api/im/wallet/pay_password/verify', { password, purpose }, nothing),

  /** Gives the `order_sn` to ask the status by, like the withdrawal. */
  walletRecharge: (amountFen: number, payPassword: string) =>
    api.post(
      '/api/im/wallet/recharge',
      { amount_fen: amountFen, pay_password: payPassword, pay_channel: 'alipay' },
      mapResult,
    ),

  // Takes the `order_sn` from the reply of `walletRecharge`; orders of withdrawals are asked for
  // through `walletWithdrawStatus`.
  walletRechargeStatus: (orderSn: string) =>
    api.get('/api/im/wallet/recharge/status', { order_sn: orderSn }, mapResult),

  /** Without a card the money goes to the default one. */
  walletWithdraw: (withdrawal: {
    /**
     * Whole fen, so 12.50 yuan is passed as 1250.
     */
    amountFen: number;
    payPassword: string;
    cardId?: string;
    /**
     * Repeating an attempt needs the id of the first one; a fresh id makes it another withdrawal.
     */
    requestId?: string;
  }) =>
    api.post(
      '/api/im/wallet/withdraw',
      {
        amount_fen: withdrawal.amountFen,
        pay_password: withdrawal.payPassword,
        card_id: withdrawal.cardId,
        request_id: withdrawal.requestId,
      },
      mapResult,
    ),

  walletWithdrawStatus: (orderSn: string) =>
    api.get('/api/im/wallet/withdraw/status', { order_sn: orderSn }, mapResult),

  // `toUid` and `amountFen` are both numbers side by side, so the compiler can't tell when they
  // are swapped.
  qrPay: (toUid: number, amountFen: number, payPassword: string, requestId?: string) =>
    api.post(
      '/api/im/wallet/qr_pay',
      {
        to_uid: toUid,
        amount_fen: amountFen,
        note: '',
        pay_password: payPassword,
        request_id: requestId,
      },
      mapResult,
    ),

  // Taken as one object, so that the peer and the amount are named where the call is made.
  sendTransfer: (transfer: {
    peerUid: number;
    amountFen: number;
    note: string;
    payPassword: string;
    requestId?: string;
  }) =>
    api.post(
      '/api/im/wallet/transfer/send',
      {
        peer_uid: transfer.peerUid,
        amount_fen: transfer.amountFen,
        note: transfer.note,
        pay_password: transfer.payPassword,
        request_id: transfer.requestId,
      },
      mapResult,
    ),

  // The `transferId` is the handle for all that follows sending: looking it up, receiving it and
  // refunding it.
  transferDetail: (transferId: string) =>
    api.get('/api/im/wallet/transfer/detail', { transfer_id: transferId }, mapResult),

  receiveTransfer: (transferId: string) =>
    api.post('/api/im/wallet/transfer/receive', { transfer_id: transferId }, mapResult),

  refundTransfer: (transferId: string) =>
    api.post('/api/im/wallet/transfer/refund', { transfer_id: transferId }, mapResult),

  /** To one person: `peerUid`, no group and one share. To a group: `peerUid` 0 and the group's id. */
  sendRedPacket: (packet: {
    amountFen: number;
    greeting: string;
    cover: string;
    /**
     * This, `groupId` and `count` have to be kept in step by the caller, as they are sent
     * unchanged: 42, '' and 1 for one person, or 0, 'g7' and 5 for a group.
     */
    peerUid: number;
    groupId: string;
    count: number;
    payPassword: string;
    requestId?: string;
  }) =>
    api.post(
      '/api/im/wallet/red_packet/send',
      {
        amount_fen: packet.amountFen,
        greeting: packet.greeting,
        cover: packet.cover,
        peer_uid: packet.peerUid,
        group_id: packet.groupId,
        count: packet.count,
        pay_password: packet.payPassword,
        request_id: packet.requestId,
      },
      mapResult,
    ),

  // A blank `groupId` is turned to undefined, so a packet sent to one person is claimed by its id
  // alone.
  claimRedPacket: (packetId: string, groupId = '') =>
    api.post(
      '/api/im/wallet/red_packet/claim',
      { packet_id: packetId, group_id: groupId.trim() || undefined },
      mapResult,
    ),

  redPacketDetail: (packetId: string) =>
    api.get('/api/im/wallet/red_packet/detail', { packet_id: packetId }, mapResult),

  bankCardList: () => api.get('/api/im/bank_card/list', {}, listOfMaps),

  // The number may be typed with gaps, since all but the digits is removed: '6222 0212-34' is sent
  // as '6222021234'. An empty bank code or name is turned to undefined rather than sent as an
  // empty text.
  bankCardAdd: (card: { cardNo: string; bankCode?: string; bankName?: string; cardType: string }) =>
    api.post(
      '/api/im/bank_card/add',
      {
        card_no: card.cardNo.replace(/\D/g, ''),
        bank_code: card.bankCode || undefined,
        bank_name: card.bankName || undefined,
        card_type: card.cardType,
        can_query: false,
      },
      mapResult,
    ),

  bankCardDetail: (cardId: string) => api.get('/api/im/bank_card/detail', { card_id: cardId }, mapResult),

  // The remark goes out as it is, even when empty.
  bankCardSetRemark: (cardId: string, remark: string) =>
    api.post('/api/im/bank_card/remark', { card_id: cardId, remark }, nothing),

  bankCardRemove: (cardId: string) => api.post('/api/im/bank_card/remove', { card_id: cardId }, nothing),
});
