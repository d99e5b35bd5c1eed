/** The number on the app's icon. */
export interface Badge {
  /** 0 removes the number. Devices that show none ignore it. */
  show(count: number): Promise<void>;
}
