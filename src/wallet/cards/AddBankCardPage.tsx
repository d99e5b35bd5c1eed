/*
 * Shows the page for adding a bank card and connects AddBankCard to the real clock, service, card
 * store, camera and session. The outer component picks between loading, retry, the request to
 * verify one's name, and the form. CardForm draws the form's state and hands each action back to
 * AddBankCard, which holds all the rules. After a card is added, the page closes with true as its
 * result.
 */
import { digitsIn, longToastMs, systemClock, usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { imApi } from '@/service';
import { sessionController } from '@/session';
import { Button, CameraIcon, LimitedField, LoadState, Page, ShieldIcon, Spinner, VemoToast } from '@/ui';
import { AddBankCard } from './AddBankCard';
import css from './AddBankCardPage.module.css';
import { bankCardStore } from './BankCardStore';
import { BankLogo } from './BankLogo';
import { takeCardPhoto } from './takeCardPhoto';

export default function AddBankCardPage() {
  const page = usePage<boolean>();
  const form = usePageState(() => {
    // The name is read when the form is made, so a later change of the session isn't followed.
    // Without a nickname the username is used.
    const { session } = sessionController.state;
    return new AddBankCard({
      clock: systemClock,
      api: imApi,
      store: bankCardStore,
      toast: (message) => VemoToast.show(message, longToastMs),
      nickname: session?.nickname || session?.username || '',
      takePhoto: takeCardPhoto,
      // The recognizer is imported on the first scan, so the page opens without waiting for it. If
      // the import fails, the error ends in the catch of scan, like a failed recognition.
      recognize: async (photo) => (await import('./recognizeCardNumber')).recognizeCardNumber(photo),
      closeAdded: () => page.close(true),
    });
  });
  // isVerified has three values, and the order of the branches matters. Undefined after loading
  // means that the check failed and offers a retry, while false leads to the verification page. On
  // coming back from there, load runs again, so the form appears without reopening this page.
  const { isLoading, isVerified } = useStore(form, (state) => state);
  return (
    <Page title="添加银行卡" bodyClassName={css.body}>
      {isLoading ? (
        <LoadState />
      ) : isVerified === undefined ? (
        <LoadState retry={() => void form.load()} />
      ) : isVerified ? (
        <CardForm form={form} />
      ) : (
        <div className={css.verify}>
          <ShieldIcon size={48} color="#bdbdbd" />
          <h2>请先完成实名认证</h2>
          <p>绑定银行卡前需完成身份信息与人脸核验，不能使用演示卡号。</p>
          <Button onClick={() => void nav.open('real-name-auth').then(() => form.load())}>去实名认证</Button>
        </div>
      )}
    </Page>
  );
}

function CardForm({ form }: { form: AddBankCard }) {
  // The whole state is watched, not just these fields. form.owner and form.canSubmit are worked
  // out afresh on each render and also depend on realName and isVerified, which aren't read here.
  const { cardNo, bank, hint, isQuerying, isScanning, isSubmitting } = useStore(form, (state) => state);
  // The number can't be edited or scanned again while a photo is being read or the card submitted,
  // so the field keeps the number that is in use.
  const isBusy = isScanning || isSubmitting;
  return (
    <form
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page. Pressing
        // Enter in the field comes through here too, and submit checks canSubmit again by itself.
        event.preventDefault();
        void form.submit();
      }}
    >
      <h2 className={css.title}>添加本人银行卡</h2>
      <p className={css.owner}>持卡人：{form.owner}（须与实名信息一致）</p>
      <div className={css.rows}>
        <div className={css.number}>
          <label htmlFor="card-no">卡号</label>
          <LimitedField
            id="card-no"
            inputMode="numeric"
            autoComplete="off"
            placeholder="请输入本人银行卡号"
            value={cardNo}
            max={23}
            disabled={isBusy}
            read={digitsIn}
            onChange={(text) => form.setCardNo(text)}
          />
          <button
            type="button"
            aria-label="拍照识别卡号"
            title="拍照识别卡号"
            disabled={isBusy}
            onClick={() => void form.scan()}
          >
            {isScanning ? <Spinner size={20} /> : <CameraIcon size={24} color="#576b95" />}
          </button>
        </div>
        <div>
          <span className={css.label}>银行</span>
          {bank && <BankLogo bankCode={bank.code} bankName={bank.name} size={28} />}
          <span className={bank ? undefined : css.unknown}>
            {isQuerying ? '识别中...' : bank?.name || hint || '输入卡号后自动识别'}
          </span>
        </div>
        {bank?.cardType && (
          <div>
            <span className={css.label}>卡类型</span>
            <span className={css.type}>{bank.cardType}</span>
          </div>
        )}
      </div>
      <p className={css.note}>
        绑卡时将校验姓名、身份证、手机号与银行卡四要素，信息与实名认证须一致。点右侧卡片图标可拍照识别卡号。
      </p>
      <Button type="submit" disabled={!form.canSubmit} isBusy={isSubmitting}>
        添加
      </Button>
    </form>
  );
}
