/** A small app of plain pages, on which nav.spec.ts tries the page stack in a real browser. */
import { NavHost, nav, type RouteName, useIsTop, usePage } from '@/nav';
import {
  applyTheme,
  Button,
  Page,
  PageFallback,
  Sheet,
  showVemoConfirmDialog,
  ToastHost,
  VemoToast,
} from '@/ui';
import '@/ui/theme.css';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';

const lazyRoute = 'lazy' as RouteName;
/**
 * Good for one load: the load that finds it set clears it before waiting, so a retry after the
 * failure goes straight through.
 */
let isNextHeld = false;
/**
 * Replaced by each held load with its own reject; until one is held, calling it does nothing.
 */
let failLoad = () => {};
nav.loadPage = async () => {
  if (isNextHeld) {
    isNextHeld = false;
    // Nothing resolves this promise. The held load can only end by `failLoad`, and then it rejects
    // and returns no page.
    await new Promise((_, reject) => {
      failLoad = () => reject(new Error('offline'));
    });
  }
  return () => <Page title="慢页面">到了</Page>;
};

function Rows({ name }: { name: string }) {
  const page = usePage<string>();
  const isTop = useIsTop();
  const [result, setResult] = useState('无');
  const openNext = async () => {
    // The name grows by one plus with each page, 根, 根+, 根++, which keeps the test ids of stacked
    // pages apart.
    const next = `${name}+`;
    // Resumes only when the page above has closed: `page.close('好')` there shows 好 here, and a
    // close without a value shows 没有结果.
    setResult((await nav.show<string>('page', () => <Rows name={next} />)) ?? '没有结果');
  };
  return (
    <Page title={name} actions={<span data-testid={`${name}:top`}>{String(isTop)}</span>}>
      <p data-testid={`${name}:result`}>{result}</p>
      <Button onClick={openNext}>下一页</Button>
      <Button look="plain" onClick={() => page.close('好')}>
        带结果返回
      </Button>
      <Button look="plain" onClick={() => page.setCloseGuard(() => false)}>
        不许返回
      </Button>
      <Button
        look="plain"
        onClick={() =>
          page.setCloseGuard(() => showVemoConfirmDialog({ message: '放弃编辑？', confirmLabel: '放弃' }))
        }
      >
        返回前询问
      </Button>
      <Button
        look="danger"
        onClick={async () => {
          const options = {
            title: '删除',
            message: '删除后无法恢复',
            confirmLabel: '删除',
            confirmColor: '#fa5151',
          };
          setResult(String(await showVemoConfirmDialog(options)));
        }}
      >
        确认框
      </Button>
      <Button
        look="text"
        onClick={() =>
          nav.show('sheet', (close) => (
            <Sheet title="选择">
              <Button look="plain" onClick={() => close()}>
                完成
              </Button>
              {Array.from({ length: 40 }, (_, index) => (
                <p key={index}>选项 {index}</p>
              ))}
            </Sheet>
          ))
        }
      >
        面板
      </Button>
      <Button look="text" onClick={() => nav.open(lazyRoute)}>
        慢页面
      </Button>
      <input placeholder="请输入" />
      {Array.from({ length: 60 }, (_, index) => (
        <p key={index}>第 {index} 行</p>
      ))}
    </Page>
  );
}

applyTheme('light');
createRoot(document.getElementById('root')!).render(
  <>
    <NavHost root={<Rows name="根" />} fallback={PageFallback} />
    <ToastHost />
  </>,
);

const controls = {
  nav,
  VemoToast,
  applyTheme,
  /** The next load of the slow page goes on until `failLoad` is called. */
  holdNextLoad() {
    isNextHeld = true;
  },
  // Looks the variable up at call time. Handing over `failLoad` itself would fix the first, empty
  // function for good.
  failLoad: () => failLoad(),
};
Object.assign(window, controls);
declare global {
  interface Window extends Readonly<typeof controls> {}
}
