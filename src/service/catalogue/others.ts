/*
 * Sends one request for each operation and mostly hands back the plain object of the reply, so the
 * meaning of its fields stays with the callers. The identity calls build their bodies from two
 * shared helpers, which keeps the field names of checking and submitting alike. Nothing is
 * remembered between steps: a `bizToken` has to be carried by the caller into both the face result
 * and the submission. `peerIdBound` and `callIceServers` turn a failure into a value, while the
 * others let it reach the caller.
 */
import { firstOf, isMap, type JsonMap, type JsonValue } from '@/base';
import type { ApiClient } from '../ApiClient';
import { listOfMaps, mapResult, nothing } from '../results';

interface Person {
  name: string;
  idCard: string;
  phone: string;
}

interface BankAccount {
  bankCard: string;
  bankName: string;
  bankCode: string;
  cardType: string;
}

/**
 * Picks its three fields by name, so a wider object can be passed in: a whole account with bank
 * card and `bizToken` still gives just name, id_card and phone.
 */
const personKeys = ({ name, idCard, phone }: Person) => ({ name, id_card: idCard, phone });

/**
 * Shares no key with `personKeys`, so the two results can be spread into one body in either order.
 */
const bankKeys = ({ bankCard, bankName, bankCode, cardType }: BankAccount) => ({
  bank_card: bankCard,
  bank_name: bankName,
  bank_code: bankCode,
  card_type: cardType,
});

/**
 * Drops what isn't an object instead of failing the call as `listOfMaps` does: [{ id: 1 }, 5]
 * gives one row, and a value that isn't an array gives none.
 */
const mapsIn = (value: unknown): JsonMap[] => (Array.isArray(value) ? value.filter(isMap) : []);

/**
 * The rows may come bare or wrapped in an object. The keys are tried in this order, so { items:
 * [a], data: [b] } gives a.
 */
const invited = (data: JsonValue): JsonMap[] =>
  mapsIn(isMap(data) ? firstOf(data, 'list', 'items', 'rows', 'data') : data);

/**
 * WebRTC demands `urls` in each server entry and refuses the whole configuration otherwise, so
 * entries without it are left out here.
 */
const iceServers = (data: JsonValue): JsonMap[] =>
  mapsIn(mapResult(data).iceServers).filter(({ urls }) => urls !== undefined && urls !== null);

/** Identity, invitations, membership, complaints, map, links, feature switches, push and calls. */
export const otherOperations = (api: ApiClient) => ({
  identityInfo: () => api.get('/api/im/identity/info', {}, mapResult),

  identityVerifyId: (person: Person) => api.post('/api/im/identity/verify_id', personKeys(person), mapResult),

  identityVerifyBank: (account: Person & BankAccount) =>
    api.post('/api/im/identity/verify_bank', { ...personKeys(account), ...bankKeys(account) }, mapResult),

  identityQueryCardBin: (bankCard: string) =>
    api.post('/api/im/identity/query_card_bin', { bank_card: bankCard }, mapResult),

  identityFaceStart: (name: string, idCard: string) =>
    api.post('/api/im/identity/face_start', { name, id_card: idCard }, mapResult),

  identityFaceResult: (bizToken: string) =>
    api.post('/api/im/identity/face_result', { biz_token: bizToken }, mapResult),

  // Repeats all that `identityVerifyBank` sends and adds the token of the face check, so the
  // caller has to keep the account until this step.
  identitySubmit: (account: Person & BankAccount & { bizToken: string }) =>
    api.post(
      '/api/im/identity/submit',
      { ...personKeys(account), ...bankKeys(account), biz_token: account.bizToken, bank_branch: '' },
      mapResult,
    ),

  identityClear: (payPassword: string) =>
    api.post('/api/im/identity/clear', { pay_password: payPassword }, mapResult),

  /** Whether that user's identity is verified; none when it can't be told. */
  peerIdBound: async (userId: number): Promise<boolean | undefined> => {
    // Ids below 1 are answered without asking the service.
    if (userId < 1) return true;
    // Compared with true itself: 1, 'true' or a missing field reads as false.
    const read = (data: JsonValue) => mapResult(data).id_bound === true;
    // A reply that can't be parsed ends here as well as a failed request. Callers have to tell
    // undefined, which is no answer, from false, which is one.
    return api.get('/api/im/identity/peer_status', { user_id: userId }, read).catch(() => undefined);
  },

  // Blanks around a typed or pasted code are cut: ' AB12 ' is sent as 'AB12'.
  inviteBind: (inviteCode: string) =>
    api.post('/api/im/invite/bind', { invite_code: inviteCode.trim() }, mapResult),

  inviteSummary: () => api.get('/api/im/invite/summary', {}, mapResult),

  inviteList: () => api.get('/api/im/invite/list', { limit: 100 }, invited),

  inviteWheelStatus: () => api.get('/api/im/invite/wheel/status', {}, mapResult),

  inviteWheelSpin: () => api.post('/api/im/invite/wheel/spin', {}, mapResult),

  /** Withdraws everything: that is what an amount of 0 stands for. */
  inviteWithdraw: () => api.post('/api/im/invite/withdraw', { amount_fen: 0 }, mapResult),

  vipStatus: () => api.get('/api/im/vip/status', {}, mapResult),

  /** Asked for again under the same `requestId` it is paid once. */
  vipActivate: (plan: string, payPassword: string, requestId?: string) =>
    api.post('/api/im/vip/activate', { plan, pay_password: payPassword, request_id: requestId }, mapResult),

  submitReport: (report: {
    targetType: string;
    targetId: string;
    reason: string;
    category: string;
    images: string[];
    msgIds: string[];
  }) =>
    api.post(
      '/api/im/report',
      {
        target_type: report.targetType,
        target_id: report.targetId,
        reason: report.reason,
        category: report.category,
        images: report.images,
        msg_ids: report.msgIds,
      },
      nothing,
    ),

  // Each filter is turned to undefined when empty, so without arguments the request names no
  // target and asks for up to 50 reports of any.
  reportList: (targetType = '', targetId = '') =>
    api.get(
      '/api/im/report/list',
      { target_type: targetType || undefined, target_id: targetId || undefined, limit: 50 },
      listOfMaps,
    ),

  appealReport: (reportId: string, text: string) =>
    api.post('/api/im/report/appeal', { report_id: reportId, text }, nothing),

  mapStatus: () => api.get('/api/im/map/status', {}, mapResult),

  mapNearby: (lat: number, lng: number) =>
    api.get('/api/im/map/nearby', { lat, lng, radius: 1000 }, mapResult),

  mapSearch: (keyword: string, lat: number, lng: number) =>
    api.get('/api/im/map/search', { keyword, lat, lng }, mapResult),

  linkDomainCheck: (url: string) => api.get('/api/im/link/check', { url }, mapResult),

  linkDomainBlacklist: () => api.get('/api/im/link/domain-blacklist', {}, mapResult),

  clientFeatures: () => api.get('/api/im/client/features', {}, mapResult),

  // The registration id is also all that `unregisterPush` sends, so the caller needs to have it at
  // hand to undo this.
  registerPush: (registrationId: string, platform: string) =>
    api.post(
      '/api/im/push/register',
      { registration_id: registrationId, platform, vendor: 'jpush', device_model: '', app_version: '' },
      nothing,
    ),

  unregisterPush: (registrationId: string) =>
    api.post('/api/im/push/unregister', { registration_id: registrationId }, nothing),

  /** The relays for calls; none when the service doesn't tell. */
  callIceServers: () => api.get('/api/im/call/ice_servers', {}, iceServers).catch((): JsonMap[] => []),
});
