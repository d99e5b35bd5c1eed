/*
 * Shows whether the minor mode is on and offers the actions that fit. One `MinorMode` gets the
 * store, the PIN dialog and the toast from here; the page reads `isOn` from it and passes clicks
 * on to its methods.
 */
import { usePageState, useStore } from '@/base';
import { Button, LoadState, Page, ShieldIcon, VemoToast } from '@/ui';
import { accountSecurityStore } from '..';
import { Notice } from '../Notice';
import { askForPin } from './askForPin';
import { MinorMode } from './MinorMode';

/** Turns the minor mode on and off, and changes the guardian's PIN. */
export default function MinorModePage() {
  const mode = usePageState(
    () =>
      new MinorMode({
        store: accountSecurityStore,
        askForPin,
        toast: (message) => VemoToast.show(message),
      }),
  );
  // Has three values. Undefined gives a page without buttons, so nobody can turn the mode on or
  // off before its state is known; true and false then choose the text and the buttons.
  const isOn = useStore(mode, (state) => state.isOn);
  if (isOn === undefined)
    return (
      <Page title="未成年人模式">
        <LoadState />
      </Page>
    );
  return (
    <Notice
      title="未成年人模式"
      icon={ShieldIcon}
      iconColor={isOn ? 'var(--vemo-brand)' : undefined}
      heading={isOn ? '未成年人模式已开启' : '未成年人模式未开启'}
      text="开启后，此账号不能发红包、转账、使用钱包和发布澜朵圈。需输入监护人密码才能关闭。"
      buttons={
        isOn ? (
          <>
            <Button look="plain" onClick={() => void mode.changePin()}>
              修改监护人密码
            </Button>
            <Button look="danger" onClick={() => void mode.turnOff()}>
              关闭未成年人模式
            </Button>
          </>
        ) : (
          <Button onClick={() => void mode.turnOn()}>开启未成年人模式</Button>
        )
      }
    />
  );
}
