import '@/ui/theme.css';
import { createRoot } from 'react-dom/client';
import { NavHost, nav } from '@/nav';
import { PageFallback, ToastHost } from '@/ui';
import { fillSlots } from './fillSlots';
import { RootGate } from './RootGate';
import { registerPages } from './registerPages';
import { loadLook, startUp } from './startUp';

fillSlots();
registerPages();
await loadLook();
createRoot(document.getElementById('root') as HTMLElement).render(
  <>
    <NavHost root={<RootGate />} fallback={PageFallback} />
    <ToastHost />
  </>,
);
void startUp();
// The page that is opened most often is at hand by the first tap, also on a slow network.
setTimeout(() => nav.preload('chat'), 1000);
