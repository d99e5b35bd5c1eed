import { systemClock, useStore } from '@/base';
import { nav } from '@/nav';
import { preferences } from '@/platform';
import { sessionController } from '@/session';
import { VemoToast } from '@/ui';
import css from './BlockedView.module.css';
import { RestoreRequests } from './RestoreRequests';
import type { VemoInAppBrowserPageState } from './VemoInAppBrowserPageState';

const restoreRequests = new RestoreRequests(preferences);

/** Says why a page isn't shown, and what can be done about it. */
export function BlockedView({ browser }: { browser: VemoInAppBrowserPageState }) {
  const { title, message, host, address } = useStore(browser, (state) => state);

  const askForRestore = async () => {
    const time = new Date(systemClock.now()).toISOString();
    try {
      await restoreRequests.add(sessionController.myUid, { host, url: address, time });
      VemoToast.showSnackBar(`已记录恢复访问申请${host && `：${host}`}`);
    } catch {
      VemoToast.showSnackBar('申请未能保存，请重试');
    }
  };

  return (
    <>
      <div className={css.panel}>
        <div className={css.disc}>!</div>
        <h2 className={css.title}>{title}</h2>
        <p className={css.message}>{message}</p>
      </div>
      <div className={css.footer}>
        <button type="button" onClick={askForRestore}>
          申请恢复访问
        </button>
        <button
          type="button"
          onClick={() => VemoToast.showSnackBar('请联系澜朵客服或管理员处理外链访问问题')}
        >
          客服指引
        </button>
        <button type="button" onClick={showRules}>
          查看规则
        </button>
      </div>
    </>
  );
}

function showRules(): void {
  const title = '外链访问规则';
  void nav.show(
    'dialog',
    (close) => (
      <div className={css.card}>
        <h2>{title}</h2>
        <div className={css.rules}>
          <p>为维护绿色上网环境，平台对存在安全风险或违规内容的域名进行拦截。</p>
          <p>若你认为该网页被误拦，可通过「申请恢复访问」提交申诉，由管理员审核后处理。</p>
        </div>
        <button type="button" className={css.understood} onClick={() => close()}>
          我知道了
        </button>
      </div>
    ),
    { label: title },
  );
}
