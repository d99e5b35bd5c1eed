import { Store } from '@/base';

interface OpenRequest {
  conversationId: string;
  /** Tells two requests for the same conversation apart. */
  sequence: number;
}

/** Carries the wish to open a conversation, as from a tapped notice, to the home screen. */
export class ChatOpenRequest extends Store<OpenRequest> {
  private doneSequence = 0;

  constructor() {
    super({ conversationId: '', sequence: 0 });
  }

  get pending(): OpenRequest | undefined {
    return this.state.sequence === this.doneSequence ? undefined : this.state;
  }

  open(conversationId: string): void {
    const id = conversationId.trim();
    if (id) this.update({ conversationId: id, sequence: this.state.sequence + 1 });
  }

  /** Ends the request, unless a newer one has come. Nobody is told: nothing is left to do. */
  clearIf(conversationId: string, sequence: number): void {
    const { state } = this;
    if (state.conversationId === conversationId && state.sequence === sequence) this.doneSequence = sequence;
  }
}
