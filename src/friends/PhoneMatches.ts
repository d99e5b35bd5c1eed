import type { PhoneBook } from '@/platform';
import type { ImApiService, PhoneContact } from '@/service';
import { FoundPeople, type FoundPeopleParts } from './FoundPeople';
import { phoneEntries } from './phoneEntries';

interface PhoneMatchesParts extends FoundPeopleParts {
  api: Pick<ImApiService, 'matchContacts'>;
  phoneBook: Pick<PhoneBook, 'read'>;
}

/** Finds the users among the people in the device's phone book. */
export class PhoneMatches extends FoundPeople {
  private entries: PhoneContact[] = [];

  constructor(private readonly parts: PhoneMatchesParts) {
    super(parts, { message: '你好，我是你的通讯录好友', source: 'other' });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  async load(): Promise<void> {
    await this.match(async () => {
      const phoneBook = await this.parts.phoneBook.read();
      if (!phoneBook) throw new Error('需要通讯录权限才能查找好友');
      this.entries = phoneEntries(phoneBook);
      if (this.entries.length === 0) throw new Error('通讯录中没有可用的手机号');
    });
  }

  /** Without a look into the phone book: a browser would ask the user to choose the contacts again. */
  protected reload(): Promise<void> {
    return this.match();
  }

  private match(read = async () => {}): Promise<void> {
    return this.show(
      async () => {
        await read();
        return this.parts.api.matchContacts(this.entries);
      },
      (message) => this.update({ message, people: null }),
    );
  }
}
