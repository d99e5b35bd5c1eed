import { install, start } from './tasks.mjs';

install();
start(process.execPath, ['--import', 'tsx', 'devserver/main.ts'], { DEV_CODES: '1', TEST_CONTROLS: '1' });
start('npx', ['vite']);
