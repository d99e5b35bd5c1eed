import type { LocalFile } from '@/platform';

export interface MomentCommentDraft {
  readonly text: string;
  readonly image?: LocalFile;
  /** The comments that were there before it was sent without an answer. It may have arrived since. */
  readonly known?: ReadonlySet<string>;
}

/** Comments that were left before they were sent, or couldn't be, by what they are about. */
export class CommentDrafts {
  private readonly drafts = new Map<string, readonly MomentCommentDraft[]>();

  /** The one to go on with. */
  latest(target: string): MomentCommentDraft | undefined {
    return this.drafts.get(target)?.at(-1);
  }

  /** Puts a draft in the place of another one, or of none. One without content only takes the other away. */
  replace(target: string, before?: MomentCommentDraft, after?: MomentCommentDraft): void {
    const others = (this.drafts.get(target) ?? []).filter((draft) => draft !== before);
    this.drafts.set(target, after && (after.text.trim() || after.image) ? [...others, after] : others);
  }

  /** For the next user. */
  clear(): void {
    this.drafts.clear();
  }
}
