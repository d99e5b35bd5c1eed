/** The banner over a group's messages: the group notice and the running check-in. */
export interface GroupNotice {
  readonly text: string;
  readonly updatedAt: string;
  readonly checkinEnabled: boolean;
  readonly checkinChecked: boolean;
  readonly checkinBusy: boolean;
  /** The banner should be on display, once the list is. */
  readonly isWanted: boolean;
}
