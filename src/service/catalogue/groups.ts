/*
 * Maps each group operation to one request on the given ApiClient, from membership and roles to
 * join requests, scheduled tasks and check-ins. Operations differ mainly in what they give back: a
 * GroupInfo model, a plain map, a list of maps or nothing. Callers should look at the reader in
 * the last argument before using a result, since related operations don't always return the same
 * form.
 */
import { isMap, type JsonMap, type JsonValue, requiredMap } from '@/base';
import type { ApiClient } from '../ApiClient';
import { GroupInfo } from '../GroupInfo';
import { listOfMaps, listOfModels, mapResult, model, nothing } from '../results';

const group = model(GroupInfo.fromJson);
const groups = listOfModels(GroupInfo.fromJson);

/**
 * The reply must be a map, but its lists may be absent or damaged: the result has an array there
 * in any case, with entries that aren't maps dropped. The other keys are kept as they came.
 */
const checkinRecords = (data: JsonValue): JsonMap & { lists: JsonMap[] } => {
  const map = requiredMap(data);
  return { ...map, lists: Array.isArray(map.lists) ? map.lists.filter(isMap) : [] };
};

export const groupOperations = (api: ApiClient) => ({
  groupList: () => api.get('/api/im/group/list', {}, groups),

  groupInfo: (groupId: string) => api.get('/api/im/group/info', { group_id: groupId }, group),

  createGroup: (name: string, memberIds: number[]) =>
    api.post('/api/im/group/create', { name, member_ids: memberIds }, group),

  /** What isn't given stays as it is. */
  updateGroupProfile: (
    groupId: string,
    profile: {
      /**
       * An omitted field is sent as null, which stands for no change. An empty text is not null
       * and goes out as it is, so { notice: '' } differs from leaving notice out.
       */
      name?: string;
      notice?: string;
      avatar?: string;
      checkinEnabled?: boolean;
      checkinPromptEnabled?: boolean;
      checkinSuccessPrompt?: string;
    },
  ) =>
    api.post(
      '/api/im/group/profile',
      {
        group_id: groupId,
        name: profile.name ?? null,
        notice: profile.notice ?? null,
        avatar: profile.avatar ?? null,
        checkin_enabled: profile.checkinEnabled ?? null,
        checkin_prompt_enabled: profile.checkinPromptEnabled ?? null,
        checkin_success_prompt: profile.checkinSuccessPrompt ?? null,
      },
      requiredMap,
    ),

  // The settings go nested under their own key and unchecked, so their names must be those of the
  // service. The reply is read as a whole group.
  updateGroupSettings: (groupId: string, settings: JsonMap) =>
    api.post('/api/im/group/settings', { group_id: groupId, settings }, group),

  /** The user's own nickname in the group. */
  setGroupNickname: (groupId: string, nickname: string) =>
    api.post('/api/im/group/nickname', { group_id: groupId, nickname }, group),

  // The reply is dropped here and in dismissGroup, so the caller has to remove the group from its
  // own lists.
  quitGroup: (groupId: string) => api.post('/api/im/group/quit', { group_id: groupId }, nothing),

  dismissGroup: (groupId: string) => api.post('/api/im/group/dismiss', { group_id: groupId }, nothing),

  // Gives a plain map, as do the member operations below up to muteGroupMember, and not a
  // GroupInfo like createGroup.
  addGroupMembers: (groupId: string, memberIds: number[]) =>
    api.post('/api/im/group/members/add', { group_id: groupId, member_ids: memberIds }, requiredMap),

  removeGroupMember: (groupId: string, userId: number) =>
    api.post('/api/im/group/members/remove', { group_id: groupId, user_id: userId }, requiredMap),

  // Ownership can't be given this way, as the type allows two roles only; transferGroupOwner does
  // that and returns the group.
  setGroupMemberRole: (groupId: string, userId: number, role: 'admin' | 'member') =>
    api.post('/api/im/group/members/role', { group_id: groupId, user_id: userId, role }, requiredMap),

  // The same call mutes with true and unmutes with false.
  muteGroupMember: (groupId: string, userId: number, mute: boolean) =>
    api.post('/api/im/group/members/mute', { group_id: groupId, user_id: userId, mute }, requiredMap),

  transferGroupOwner: (groupId: string, userId: number) =>
    api.post('/api/im/group/transfer', { group_id: groupId, user_id: userId }, group),

  groupBlacklist: (groupId: string) => api.get('/api/im/group/blacklist', { group_id: groupId }, listOfMaps),

  /** Gives the blacklist after the change, like the removal. */
  groupBlacklistAdd: (groupId: string, userId: number) =>
    api.post('/api/im/group/blacklist/add', { group_id: groupId, user_id: userId }, listOfMaps),

  groupBlacklistRemove: (groupId: string, userId: number) =>
    api.post('/api/im/group/blacklist/remove', { group_id: groupId, user_id: userId }, listOfMaps),

  groupJoinApplies: (groupId: string) =>
    api.get('/api/im/group/joinApplies', { group_id: groupId }, listOfMaps),

  /** Gives the requests that remain. */
  handleGroupJoinApply: (groupId: string, applyId: string, action: 'accept' | 'reject') =>
    api.post('/api/im/group/joinApply/handle', { group_id: groupId, apply_id: applyId, action }, listOfMaps),

  // The invitation's id is enough here, whereas handleGroupJoinApply needs the group's id as well.
  handleGroupInviteConfirm: (inviteId: string, action: 'accept' | 'reject') =>
    api.post('/api/im/group/invite/handle', { invite_id: inviteId, action }, mapResult),

  // Reads with a GET and so only shows the group; joinGroupByQr is the separate step that joins
  // it.
  groupQrPreview: (groupId: string) => api.get('/api/im/group/qr/preview', { group_id: groupId }, mapResult),

  joinGroupByQr: (groupId: string) => api.post('/api/im/group/join/qr', { group_id: groupId }, mapResult),

  groupScheduleList: (groupId: string) =>
    api.get('/api/im/group/schedule/list', { group_id: groupId }, listOfMaps),

  // The time is in seconds and is passed on unconverted, so a JavaScript time in milliseconds must
  // be divided by 1000 first: 1700000000000 becomes 1700000000. All four task fields are required,
  // including the target user.
  groupScheduleCreate: (
    groupId: string,
    task: { taskType: string; executeAtSeconds: number; content: string; targetUserId: number },
  ) =>
    api.post(
      '/api/im/group/schedule/create',
      {
        group_id: groupId,
        task_type: task.taskType,
        execute_at: task.executeAtSeconds,
        content: task.content,
        target_user_id: task.targetUserId,
      },
      mapResult,
    ),

  // Takes the id of the task, without the group it belongs to.
  groupScheduleCancel: (taskId: string) =>
    api.post('/api/im/group/schedule/cancel', { task_id: taskId }, mapResult),

  groupCheckin: (groupId: string) => api.post('/api/im/group/checkin', { group_id: groupId }, requiredMap),

  // Goes through checkinRecords, so callers can loop over lists without checking it.
  groupCheckinRecords: (groupId: string) =>
    api.get('/api/im/group/checkin/records', { group_id: groupId }, checkinRecords),
});
