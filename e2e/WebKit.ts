import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect } from '@playwright/test';
import { freePort } from './app';

/** A page that answers no sooner is frozen. */
const commandLimitMs = 60_000;

/** The system's WebKit, driven over WebDriver: Playwright drives only a build of its own. */
export class WebKit {
  private readonly processes: ChildProcess[] = [];
  private home = '';
  private url = '';

  async start(): Promise<void> {
    this.home = await mkdtemp(join(tmpdir(), 'vemo-webkit-'));
    const display = this.spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1280x1024x24']);
    const [number] = await once(display.stdout!, 'data');
    const port = await freePort();
    this.spawn('WebKitWebDriver', [`--port=${port}`], {
      DISPLAY: `:${String(number).trim()}`,
      GDK_BACKEND: 'x11',
      HOME: this.home,
      LIBGL_ALWAYS_SOFTWARE: '1',
    }).stdout!.resume();
    this.url = `http://127.0.0.1:${port}`;
    await expect(() => this.command('GET', '/status')).toPass();
    // A driver that waits for pages to load stops answering when one is left.
    const capabilities = { alwaysMatch: { pageLoadStrategy: 'none' } };
    const { sessionId } = await this.command<{ sessionId: string }>('POST', '/session', { capabilities });
    this.url += `/session/${sessionId}`;
    await this.command('POST', '/window/rect', { width: 390, height: 844 });
  }

  /** Also ends a browser that is frozen. */
  async stop(): Promise<void> {
    for (const child of this.processes.reverse()) {
      if (child.exitCode !== null || child.signalCode !== null) continue;
      // The display takes its socket away when it is asked to end.
      process.kill(-child.pid!, child.spawnfile === 'Xvfb' ? 'SIGTERM' : 'SIGKILL');
      await once(child, 'exit');
    }
    await rm(this.home, { recursive: true, force: true, maxRetries: 5 });
  }

  /** Runs a function in the page. It can use nothing around it but its arguments. */
  run<Args extends unknown[], Result>(
    work: (...args: Args) => Result,
    ...args: Args
  ): Promise<Awaited<Result>> {
    return this.command('POST', '/execute/sync', { script: `return (${work})(...arguments)`, args });
  }

  /** Runs it until it gives something, through any loading of the page meanwhile. */
  async waitFor<Args extends unknown[]>(work: (...args: Args) => unknown, ...args: Args): Promise<void> {
    await expect(async () => expect(await this.run(work, ...args), String(work)).toBeTruthy()).toPass({
      timeout: commandLimitMs,
      intervals: [100],
    });
  }

  /** Clicks the last element of a kind that has the text or label, once it is there. */
  tap(selector: string, text: string): Promise<void> {
    return this.waitFor(
      (selector, text) => {
        const found = [...document.querySelectorAll<HTMLElement>(selector)].findLast(
          (element) =>
            !element.matches(':disabled') &&
            (element.ariaLabel === text || element.textContent?.includes(text)),
        );
        found?.click();
        return Boolean(found);
      },
      selector,
      text,
    );
  }

  type(selector: string, text: string): Promise<void> {
    return this.waitFor(
      (selector, text) => {
        const field = document.querySelector<HTMLElement>(selector);
        field?.focus();
        return field === document.activeElement && document.execCommand('insertText', false, text);
      },
      selector,
      text,
    );
  }

  async command<Result>(method: string, path: string, body?: object): Promise<Result> {
    const signal = AbortSignal.timeout(commandLimitMs);
    const reply = await fetch(this.url + path, { method, body: body && JSON.stringify(body), signal });
    const { value } = (await reply.json()) as { value: Result };
    if (!reply.ok) throw new Error(`${path}: ${JSON.stringify(value)}`);
    return value;
  }

  /** In a group of its own, with whatever it starts. */
  private spawn(command: string, args: string[], env = {}): ChildProcess {
    const child = spawn(command, args, {
      env: { ...process.env, ...env },
      stdio: ['ignore', 'pipe', 'ignore'],
      detached: true,
    });
    this.processes.push(child);
    return child;
  }
}
