/*
 * Asks for a mobile number and its region as the first step of binding or changing a number.
 * `BindMobileInputPageState` checks the input, requests the code and then calls `verify`, which
 * puts the second page on top and waits for its result. Success travels back through `close` to
 * whoever opened this page.
 */
import { isMobile, mobileIn, mobileLength, usePageState, useStore } from '@/base';
import { nav, usePage } from '@/nav';
import { authService } from '@/service';
import {
  Button,
  ChevronRightIcon,
  CloseButton,
  Page,
  Sheet,
  SheetChoice,
  VemoSettingsGroup,
  VemoToast,
} from '@/ui';
import css from './BindMobilePage.module.css';
import { BindMobileInputPageState, type BindMode, type DialRegion, dialRegions } from './BindMobilePageState';
import { BindMobileVerifyPage } from './BindMobileVerifyPage';
import { FormInput, FormRow } from './FormRow';

export function BindMobileInputPage({ mode }: { mode: BindMode }) {
  // The boolean is the result that the opener of this page waits for.
  const page = usePage<boolean>();
  const form = usePageState(
    () =>
      new BindMobileInputPageState(
        {
          sendBindMobileSms: (mobile, type) => authService.sendBindMobileSms(mobile, type),
          // Gives the form the verify page's result as a promise. The code from the service's
          // reply goes along, so that the next page can fill it in. Leaving that page without a
          // result gives undefined, and this page then stays open.
          verify: (mobile, devCode) =>
            nav.show<boolean>('page', () => (
              <BindMobileVerifyPage mode={mode} mobile={mobile} devCode={devCode} />
            )),
          toast: (message, durationMs) => VemoToast.show(message, durationMs),
          close: page.close,
        },
        mode,
      ),
  );
  // The button is disabled until the number is complete, but the keyboard's done key calls
  // `form.next` too. The form therefore has to check the number itself.
  const { mobile, busy, region } = useStore(form, (state) => state);
  const pickRegion = async () => {
    // Undefined when the sheet is closed without a choice. The region picked before then stays.
    const picked = await showDialRegions();
    if (picked) form.setRegion(picked);
  };
  return (
    <Page
      leading={<CloseButton onClick={() => page.back()} />}
      footer={
        <div className={css.footer}>
          <Button
            isBusy={busy}
            disabled={!isMobile(mobile)}
            className={css.next}
            onClick={() => void form.next()}
          >
            下一步
          </Button>
        </div>
      }
    >
      <h2 className={css.title}>{mode === 'change' ? '更换手机号' : '绑定手机号'}</h2>
      <p className={css.note}>
        一个手机号只能绑定一个账号。对于已绑定其他账号的手机，本次操作后将与原账号解绑。
      </p>
      <VemoSettingsGroup>
        <button type="button" className={css.region} onClick={pickRegion}>
          <FormRow label="国家/地区">
            <span className={css.value}>{region.name}</span>
            <ChevronRightIcon size={18} color="var(--vemo-chevron)" />
          </FormRow>
        </button>
        <FormRow label="手机号">
          <span className={css.dialCode}>{region.code}</span>
          <FormInput
            type="tel"
            inputMode="tel"
            placeholder="填写手机号"
            autoComplete="tel-national"
            autoFocus
            value={mobile}
            max={mobileLength(mobile)}
            read={mobileIn}
            onChange={form.setMobile}
            onDone={() => void form.next()}
          />
        </FormRow>
      </VemoSettingsGroup>
    </Page>
  );
}

/**
 * Lets the user pick one of `dialRegions`. The dial code serves as the React key, so two regions
 * may not share one. Each choice closes the sheet with the whole region, both name and code.
 */
function showDialRegions(): Promise<DialRegion | undefined> {
  return nav.show<DialRegion>(
    'sheet',
    (close) => (
      <Sheet>
        {dialRegions.map((region) => (
          <SheetChoice key={region.code} end={region.code} onClick={() => close(region)}>
            {region.name}
          </SheetChoice>
        ))}
      </Sheet>
    ),
    { label: '国家/地区' },
  );
}
