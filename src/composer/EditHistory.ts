import type { TextSelection } from './ComposerStore';

interface Version {
  text: string;
  selection: TextSelection;
}

const limit = 200;

/** The versions of a text that one can go back to. */
export class EditHistory {
  private versions: Version[] = [{ text: '', selection: { start: 0, end: 0 } }];
  private current = 0;

  /** The text as it stands now. */
  keep(version: Version): void {
    if (version.text !== this.versions[this.current]!.text) {
      this.versions = [...this.versions.slice(0, this.current + 1).slice(-limit), version];
      this.current = this.versions.length - 1;
    } else {
      this.versions[this.current] = version;
    }
  }

  /** The next version in that direction, if there is one. */
  go(step: 1 | -1): Version | undefined {
    const version = this.versions[this.current + step];
    if (version) this.current += step;
    return version;
  }
}
