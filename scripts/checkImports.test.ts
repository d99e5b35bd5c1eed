import { expect, test } from 'vitest';
import { importFaults } from './checkImports.mjs';
import { rooms } from './importRules.mjs';

test.each([
  ['src/chat/ChatPage.tsx', "import { Button } from '@/ui';"],
  ['src/chat/ChatPage.tsx', "import './a.css'; import { x } from './parts/x';"],
  ['src/chat/parts/x.ts', "import { y } from '../y';"],
  ['src/chat/x.test.ts', "import { FakeClock } from '@/base/testing';"],
  ['src/money/chat.test.ts', "import { cards } from './chat';"],
  ['src/app/chats.ts', "import { cards } from '@/money/chat';"],
  ['src/app/pages.ts', "const page = () => import('@/ui/Gallery');"],
  ['src/base/x.ts', "import { readFile } from 'node:fs/promises';"],
])('%s may say %s', (file, text) => expect(importFaults(file, text)).toEqual([]));

test.each([
  ['src/ui/x.ts', "import { a,\n  b } from '@/session';", 'ui → session'],
  ['src/ui/x.ts', "import type { Session } from '@/session';", 'ui → session'],
  ['src/ui/x.ts', "export * from '@/session';", 'ui → session'],
  ['src/ui/x.ts', "const x = await import(\n  /* @vite-ignore */ '@/chat'\n);", 'ui → chat'],
  ['src/home/x.ts', "import { pages } from '@/app';", 'home → app'],
  ['src/chat/x.ts', "import { Button } from '@/ui/Button';", 'by its index'],
  ['src/chat/x.ts', "import { Button } from '../ui';", "as '@/room'"],
  ['src/chat/x.ts', "import { y } from '@/chat';", 'relative paths'],
  ['src/chat/x.ts', "import { FakeClock } from '@/base/testing';", 'only tests'],
  ['src/wallet/x.ts', "import { cards } from '@/money/chat';", 'only app'],
  ['src/money/index.ts', "export * from './chat';", 'only app'],
  ['src/novelty/x.ts', "import { y } from '@/base';", 'has no line'],
  ['src/chat/x.ts', "import { y } from '../../devserver/y';", 'outside src/'],
  ['devserver/x.ts', "import { y } from '../src/base';", 'shares no code'],
  ['devserver/x.ts', "import { y } from '@/base';", 'shares no code'],
])('%s may not say %s', (file, text, why) =>
  expect(importFaults(file, text)).toEqual([expect.stringContaining(why)]),
);

test('a room names only rooms above its own line', () => {
  const names = Object.keys(rooms);
  for (const [index, [room, allowed]] of Object.entries(rooms).entries())
    for (const other of allowed) expect(names.slice(0, index), `${room} → ${other}`).toContain(other);
});
