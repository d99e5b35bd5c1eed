import { build, install, start } from './tasks.mjs';

install();
build();
start(process.execPath, ['--import', 'tsx', 'devserver/main.ts'], {
  DEV_CODES: process.env.DEV_CODES ?? '1',
});
