import { ensureBrowser, ensureWebKit } from './browser.mjs';
import { install, run } from './tasks.mjs';

install();
run('npx', ['biome', 'ci', '--error-on-warnings', '.']);
run(process.execPath, ['scripts/checkImports.mjs']);
run('npm', ['run', '--silent', 'types']);
run('npx', ['vitest', 'run']);
ensureBrowser();
ensureWebKit();
run('npx', ['playwright', 'test']);
