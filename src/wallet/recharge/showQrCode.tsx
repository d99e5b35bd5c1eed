/*
 * Shows a sheet with the amount and a QR code of the payment, and returns without waiting for it
 * to close.
 */
import { yuan } from '@/base';
import { nav } from '@/nav';
import { Button, VemoStyledQr } from '@/ui';
import css from './showQrCode.module.css';

/** The payment's code, for an app on another device. */
export function showQrCode(code: string, amountFen: number): void {
  const title = '支付宝扫码支付';
  // Closing the sheet only hides the code; it doesn't reach the Recharge object, which goes on
  // polling.
  void nav.show(
    'sheet',
    (close) => (
      <div className={css.sheet}>
        <i />
        <h2>{title}</h2>
        <strong>{yuan(amountFen)}</strong>
        <VemoStyledQr data={code} color="#191919" size={220} ecc="L" />
        <p>
          请使用对应 App 扫码完成支付
          <br />
          支付成功后将自动到账
        </p>
        <Button look="text" onClick={() => close()}>
          收起二维码
        </Button>
      </div>
    ),
    { label: title },
  );
}
