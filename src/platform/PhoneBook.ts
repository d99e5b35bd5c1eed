import type { HostBridge, PhoneBookEntry } from './HostBridge';

interface ContactsManager {
  select(fields: string[], options: { multiple: boolean }): Promise<{ name?: string[]; tel?: string[] }[]>;
}

/** The device's contacts. The shell reads them all; in a browser the user chooses which ones the app may see. */
export class PhoneBook {
  constructor(private readonly host: HostBridge) {}

  /** None when the user refuses. Fails on a device that gives no contacts. In a browser it works inside a tap only. */
  async read(): Promise<PhoneBookEntry[] | undefined> {
    const { host } = this;
    if (host.has('host/contacts')) {
      const isAllowed = await host.invoke('host/contacts', 'requestPermission', undefined);
      return isAllowed ? host.invoke('host/contacts', 'readAll', undefined) : undefined;
    }
    const { contacts } = navigator as { contacts?: ContactsManager };
    if (!contacts) throw new Error('当前浏览器无法读取手机通讯录\n请在手机上打开澜朵后重试');
    const chosen = await contacts.select(['name', 'tel'], { multiple: true }).catch(() => undefined);
    return chosen?.map(({ name = [], tel = [] }) => ({ name: name[0] ?? '', phones: tel }));
  }
}
