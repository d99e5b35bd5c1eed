import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  test as base,
  type Page,
} from '@playwright/test';

/** Any that nobody listens on, so that several runs can go on at once. */
export async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  await new Promise((resolve) => server.close(resolve));
  return port;
}

/** The local service of one worker, with its test controls. */
export class LocalService {
  private process?: ChildProcess;

  constructor(
    readonly port: number,
    private readonly dataDir: string,
    private readonly webDir?: string,
  ) {}

  get url(): string {
    return `http://127.0.0.1:${this.port}`;
  }

  get pid(): number | undefined {
    return this.process?.pid;
  }

  /** Does nothing while it runs. */
  async start(): Promise<void> {
    if (this.process?.exitCode === null && !this.process.killed) return;
    const process_ = spawn(process.execPath, ['--import', 'tsx', 'devserver/main.ts'], {
      env: {
        ...process.env,
        PORT: String(this.port),
        DATA_DIR: this.dataDir,
        TEST_CONTROLS: '1',
        DEV_CODES: '1',
        ...(this.webDir && { WEB_DIR: this.webDir }),
      },
      stdio: ['ignore', 'ignore', 'inherit'],
    });
    this.process = process_;
    for (let attempt = 0; attempt < 600; attempt++) {
      if (process_.exitCode !== null) throw new Error(`The local service ended with ${process_.exitCode}`);
      const reply = await fetch(`${this.url}/__control/log`).catch(() => null);
      if (reply?.ok) return;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    throw new Error('The local service did not start');
  }

  async stop(): Promise<void> {
    const running = this.process;
    if (!running || running.exitCode !== null) return;
    const ended = new Promise((resolve) => running.once('exit', resolve));
    running.kill('SIGTERM');
    await ended;
  }

  /** One of the test controls, such as `control('push', { uid: 1, packet })`. */
  async control(name: string, body: object = {}): Promise<unknown> {
    const reply = await fetch(`${this.url}/__control/${name}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    });
    const envelope = (await reply.json()) as { code: number; data: unknown; msg?: string };
    if (envelope.code !== 200) throw new Error(`control ${name}: ${envelope.msg}`);
    return envelope.data;
  }

  /** A call as a signed-in user, past the app. */
  async call(token: string, path: string, body?: object): Promise<unknown> {
    const reply = await fetch(`${this.url}${path}`, {
      method: body ? 'POST' : 'GET',
      headers: { 'content-type': 'application/json', token },
      body: body && JSON.stringify(body),
    });
    const envelope = (await reply.json()) as { code: number; data: unknown; msg?: string };
    if (envelope.code !== 200) throw new Error(`${path}: ${envelope.code} ${envelope.msg}`);
    return envelope.data;
  }

  /** Sends a text in the name of a sample account. */
  async say(username: string, toUid: number, text: string): Promise<void> {
    const message = { to_uid: toUid, msg_type: 'text', content: { text } };
    await this.call(await this.tokenOf(username), '/api/im/chat/send', message);
  }

  async tokenOf(username: string): Promise<string> {
    return (await this.logIn(username)).token;
  }

  /** Signs a sample account in on a phone, which ends its sign-in on any other. */
  async logIn(username: string): Promise<{ id: number; token: string }> {
    const body = { scene: 'account', client: 6, username, password: 'demo1234' };
    return (await this.call('', '/api/login/check', body)) as { id: number; token: string };
  }
}

/** Types a sample account into the sign-in page. */
export async function logIn(page: Page, username: string): Promise<void> {
  await page.getByRole('button', { name: '已有账号登录' }).click();
  await page.getByPlaceholder('账号 / 澜朵号 / 手机号').fill(username);
  await page.getByPlaceholder('密码').fill('demo1234');
  await page.getByRole('button', { name: '登录', exact: true }).click();
}

/**
 * Opens the app on a new phone whose owner, a sample account, has signed in before, and waits for the home. Tests of
 * signing in itself, or of a second account on the same phone, use `logIn`.
 */
export async function signIn(page: Page, service: LocalService, username = 'demo1'): Promise<void> {
  const { id, token } = await service.logIn(username);
  const { nickname, avatar } = (await service.call(token, '/api/user/info')) as Record<string, string>;
  const account = { userId: id, token, username, nickname, avatar };
  await keepPreferences(page, service.url, {
    im_token: token,
    im_user_id: id,
    im_username: username,
    im_nickname: nickname,
    im_avatar: avatar,
    im_accounts: JSON.stringify([account]),
  });
  await page.goto(service.url);
  await page.getByTestId('home').waitFor();
}

/** Puts preferences on a phone that has none yet, before the app there first looks for them. */
async function keepPreferences(page: Page, origin: string, preferences: object): Promise<void> {
  await page.addInitScript(
    ({ origin, preferences }) => {
      if (location.origin !== origin) return;
      const opening = indexedDB.open('preferences', 1);
      // Only a phone without preferences comes here, so a later start finds what the app has made of them.
      opening.onupgradeneeded = () => {
        const values = opening.result.createObjectStore('values');
        for (const [key, value] of Object.entries(preferences)) values.put(value, key);
        opening.result.createObjectStore('keys');
      };
      opening.onsuccess = () => opening.result.close();
    },
    { origin, preferences },
  );
}

/** The home's last tab. */
export const me = (page: Page) => page.getByTestId('home').getByRole('button', { name: '我', exact: true });

export async function openSettings(page: Page): Promise<void> {
  await me(page).click();
  await page.getByRole('button', { name: '设置', exact: true }).click();
  await page.getByRole('heading', { name: '设置', exact: true }).waitFor();
}

export async function signOut(page: Page): Promise<void> {
  await openSettings(page);
  await page.getByRole('button', { name: '退出登录' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '退出登录' }).click();
}

/** Leads to the list of saved accounts. */
export async function openAccounts(page: Page): Promise<void> {
  await openSettings(page);
  await page.getByRole('button', { name: '切换账号' }).click();
  await page.getByRole('button', { name: '添加账号' }).waitFor();
}

/** What the app says for two or four seconds stays for a minute: on a busy machine a look may come late. */
async function keepToasts(context: BrowserContext): Promise<void> {
  await context.addInitScript(() => {
    const later = window.setTimeout.bind(window);
    const isToastsEnd = (run: unknown) => String(run).includes('this.hide()');
    const patient = (run: () => void, ms = 0, ...rest: []) =>
      later(run, ms > 1000 && isToastsEnd(run) ? 60_000 : ms, ...rest);
    Object.assign(window, { setTimeout: patient });
  });
}

/** A page of somebody else's phone. */
async function usePhone(
  browser: Browser,
  options: BrowserContextOptions,
  use: (page: Page) => Promise<void>,
) {
  const context = await browser.newContext(options);
  await keepToasts(context);
  await use(await context.newPage());
  await context.close();
}

export const test = base.extend<
  { service: LocalService; secondPhone: Page; thirdPhone: Page },
  { workerService: LocalService }
>({
  workerService: [
    // biome-ignore lint/correctness/noEmptyPattern: the runner reads the fixtures a function needs from its pattern
    async ({}, use) => {
      const dataDir = await mkdtemp(join(tmpdir(), 'vemo-'));
      const service = new LocalService(await freePort(), dataDir);
      await service.start();
      await use(service);
      await service.stop();
      await rm(dataDir, { recursive: true, force: true });
    },
    { scope: 'worker' },
  ],
  /** The local service, back to its sample data. */
  service: async ({ workerService }, use) => {
    await workerService.start();
    await workerService.control('reset');
    await use(workerService);
  },
  context: async ({ context }, use) => {
    await keepToasts(context);
    await use(context);
  },
  secondPhone: ({ browser, contextOptions }, use) => usePhone(browser, contextOptions, use),
  thirdPhone: ({ browser, contextOptions }, use) => usePhone(browser, contextOptions, use),
});

export { expect } from '@playwright/test';
