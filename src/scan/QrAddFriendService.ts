/*
 * Turns a scanned text into a page, an opened link or a recorded inviter. openFromScan has
 * readCode find the meaning, openMeaning picks the route by its kind, and errors from any route
 * come back to openFromScan to be told. Routes that wait for the service first note what is on top
 * and who is signed in, and give up quietly if that has changed. The boolean result tells the
 * caller whether the scan is finished with.
 */
import { errorText } from '@/base';
import type { ChatLinkOpener } from '@/browser';
import type { PaymentQrPayload } from '@/codes';
import type { InviteStore } from '@/membership';
import type { nav } from '@/nav';
import { FriendUser, type ImApiService } from '@/service';
import { type SessionController, sessionEpoch } from '@/session';
import { type CodeMeaning, readCode } from './readCode';

/**
 * Narrowed to the members used here, so that a test can pass small fakes.
 */
interface Parts {
  nav: Pick<typeof nav, 'open' | 'watchTop' | 'watchTopPage'>;
  api: Pick<ImApiService, 'userCard'>;
  session: Pick<SessionController, 'myUid'>;
  invites: Pick<InviteStore, 'savePending' | 'applyAfterLogin' | 'refusal'>;
  links: Pick<typeof ChatLinkOpener, 'openInApp'>;
  toast(message: string): void;
  /** A minor's account pays nobody. */
  blockIfMinorMode(tell: (message: string) => void): Promise<boolean>;
  /** Shows a text that means nothing to the app, until the user has seen it. */
  showText(text: string): Promise<void>;
}

/** Opens what scanned codes stand for. */
export class QrAddFriendService {
  constructor(private readonly parts: Parts) {}

  /**
   * Opens it over the page that is topmost now. True when the user has seen it and closed it again, false when
   * nothing came of the code.
   */
  async openFromScan(code: string): Promise<boolean> {
    const text = code.trim();
    if (!text) return this.refuse('无法识别的二维码');
    // Taken before any waiting, so that a later error is compared with the page from which the
    // scan came.
    const isShown = this.watch('watchTopPage');
    try {
      // The await keeps a rejection inside this try; returning the bare promise would let it pass
      // the catch.
      return await this.openMeaning(readCode(text));
    } catch (error) {
      // False in both cases: either the page is gone and nothing is told, or refuse shows the
      // message and returns false.
      return isShown() && this.refuse(errorText(error));
    }
  }

  private async openMeaning(meaning: CodeMeaning): Promise<boolean> {
    const { nav, session, showText } = this.parts;
    switch (meaning.kind) {
      case 'pc-login':
        // A uid below 1 means that nobody is signed in, and the phone's session is needed to
        // confirm the login.
        if (session.myUid < 1) return this.refuse('请先登录手机后再扫码登录电脑');
        await nav.open('pc-login-confirm', { ticket: meaning.ticket });
        return true;
      case 'payment':
        return this.openPayment(meaning);
      case 'group':
        await nav.open('group-qr-join', { groupId: meaning.groupId });
        return true;
      case 'user':
        return this.openUser(meaning.userId);
      case 'invite':
        return this.handleInvite(meaning.inviterId);
      case 'link':
        return this.openLink(meaning.url);
      case 'text':
        await showText(meaning.text);
        return true;
    }
  }

  private async openUser(userId: number): Promise<boolean> {
    if (userId === this.parts.session.myUid) return this.refuse('这是你自己的二维码');
    // Must come before the request, or a page opened while the card loads would count as the
    // starting point and be covered by the profile.
    const isStillWanted = this.watch('watchTop');
    const user = await this.cardOf(userId);
    if (!isStillWanted()) return false;
    await this.parts.nav.open('friend-profile', { user, source: 'qr' });
    return true;
  }

  private async openPayment({ uid, fen, name }: PaymentQrPayload): Promise<boolean> {
    if (uid === this.parts.session.myUid) return this.refuse('不能向自己付款');
    // Covers both waits below, the minor check and the card request.
    const isStillWanted = this.watch('watchTop');
    // The check gets the toast and gives the reason itself, so no second message is added here.
    if (await this.parts.blockIfMinorMode(this.parts.toast)) return false;
    const card = await this.cardOf(uid);
    if (!isStillWanted()) return false;
    // A blank name on the card falls back to the one in the code, and a blank one there to the
    // uid: for uid 2 the payer sees 用户2.
    await this.parts.nav.open('wallet-qr-pay', {
      payeeUid: uid,
      // Anybody can write any name into a code; the service knows whose money it will be.
      name: card.displayName.trim() || name.trim() || `用户${uid}`,
      avatar: card.avatar,
      accountId: card.username,
      amountFen: fen,
    });
    return true;
  }

  private async openLink(url: string): Promise<boolean> {
    const isStillWanted = this.watch('watchTop');
    // Stays false if openInApp never asks, so a link that was not opened leaves the scanner
    // running.
    let isOpened = false;
    await this.parts.links.openInApp(url, () => {
      // Evaluated at the moment the opener asks, and kept so that the returned result agrees with
      // the answer it was given.
      isOpened = isStillWanted();
      return isOpened;
    });
    return isOpened;
  }

  private async handleInvite(inviterId: number): Promise<boolean> {
    const { invites, session, toast } = this.parts;
    const { myUid } = session;
    if (inviterId === myUid) return this.refuse('这是你自己的推广码');
    const isShown = this.watch('watchTopPage');
    // Saved first and also when signed out, so that the inviter is there to be applied after a
    // later login.
    await invites.savePending(inviterId);
    // Signed out, the binding is not tried at all.
    const isBound = myUid > 0 && (await invites.applyAfterLogin(myUid));
    // Still true, since the inviter has been dealt with; only the message is dropped.
    if (!isShown()) return true;
    if (myUid < 1) toast('已记录邀请人，注册或登录后生效');
    else if (isBound) toast('已绑定邀请人');
    else toast(invites.refusal || '邀请人已记录');
    return true;
  }

  /** Tells later whether all is as now, also who is signed in. */
  private watch(what: 'watchTop' | 'watchTopPage'): () => boolean {
    const isAsBefore = this.parts.nav[what]();
    // Without the epoch, a change of account on the same page would go unnoticed and the result
    // would be shown to another user.
    const epoch = sessionEpoch();
    return () => isAsBefore() && epoch === sessionEpoch();
  }

  private async cardOf(userId: number): Promise<FriendUser> {
    return FriendUser.fromJson(await this.parts.api.userCard(userId));
  }

  /**
   * Returns the literal false, so that callers can tell the reason and end in one statement.
   */
  private refuse(reason: string): false {
    this.parts.toast(reason);
    return false;
  }
}
