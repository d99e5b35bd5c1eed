import type { LocalFile, Preferences } from '@/platform';

export interface MomentCommentDraft {
  readonly text: string;
  readonly image?: LocalFile;
}

/** A comment that the service hasn't answered. It may have arrived. */
export interface UnansweredComment {
  readonly image?: LocalFile;
  /** The comments that were there before. */
  readonly known: ReadonlySet<string>;
}

/**
 * Comments that were left before they were sent, or couldn't be, by what they are about. Their words outlive the page,
 * their pictures don't.
 */
export class CommentDrafts {
  /** By what they are about and what they say. */
  readonly unanswered = new Map<string, UnansweredComment>();
  private readonly drafts = new Map<string, readonly MomentCommentDraft[]>();

  constructor(
    private readonly preferences: Preferences,
    private readonly myUid: () => number,
  ) {}

  /** The one to go on with. */
  latest(target: string): MomentCommentDraft | undefined {
    return this.about(target).at(-1);
  }

  /** Puts a draft in the place of another one, or of none. One without content only takes the other away. */
  replace(target: string, before?: MomentCommentDraft, after?: MomentCommentDraft): void {
    const others = this.about(target).filter((draft) => draft !== before);
    const drafts = after && (after.text.trim() || after.image) ? [...others, after] : others;
    this.drafts.set(target, drafts);
    const texts = drafts.map(({ text }) => text).filter((text) => text.trim());
    this.preferences.write({ [this.keyOf(target)]: texts.length > 0 ? texts : null }).catch(() => {});
  }

  /** For the next user. */
  clear(): void {
    this.drafts.clear();
    this.unanswered.clear();
  }

  private about(target: string): readonly MomentCommentDraft[] {
    const known = this.drafts.get(target);
    if (known) return known;
    const stored = this.preferences.getStringList(this.keyOf(target)) ?? [];
    const drafts = stored.map((text) => ({ text }));
    this.drafts.set(target, drafts);
    return drafts;
  }

  private keyOf(target: string): string {
    return `moment_comment_${this.myUid()}_${target}`;
  }
}
