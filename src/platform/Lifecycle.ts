/** Whether the app is in front of the user, and whether the device has a network. */
export interface Lifecycle {
  readonly isForeground: boolean;
  readonly isOnline: boolean;
  onForegroundChange(listener: (isForeground: boolean) => void): () => void;
  onOnlineChange(listener: (isOnline: boolean) => void): () => void;
}
