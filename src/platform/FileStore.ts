/** Contents that must outlive the page, such as files on their way to the service, each under a key. */
export interface FileStore {
  /** Memory has the content at once. Fails when the device refuses it, and it then ends with the page. */
  put(key: string, content: Blob): Promise<void>;
  get(key: string): Promise<Blob | undefined>;
  /** As `get`, but past memory, and fails when the device can't tell whether it has the file. */
  find(key: string): Promise<Blob | undefined>;
  /** What is in memory: everything that was put or read by this page. */
  peek(key: string): Blob | undefined;
  remove(...keys: string[]): Promise<void>;
  keys(): Promise<string[]>;
}
