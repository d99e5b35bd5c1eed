import type { CDPSession, Locator, Page } from '@playwright/test';

export type Spot = readonly [x: number, y: number];

type TouchType = 'touchStart' | 'touchMove' | 'touchEnd';
type TouchPoint = { x: number; y: number; id?: number };

const stepMs = 16;
const steps = 10;

/**
 * A finger on the screen. Its touches carry time stamps of their own, so that on a busy machine two quick taps stay
 * two quick taps, and a swipe has the speed it was meant to have.
 */
export class Finger {
  private device?: Promise<CDPSession>;
  private atMs = 0;

  constructor(private readonly page: Page) {}

  /** The middle of something, or a place a little beside it. */
  static async over(target: Locator, [x, y]: Spot = [0, 0]): Promise<Spot> {
    const box = (await target.boundingBox())!;
    return [box.x + box.width / 2 + x, box.y + box.height / 2 + y];
  }

  down(spot: Spot): Promise<void> {
    this.atMs = Math.max(Date.now(), this.atMs + stepMs);
    return this.send('touchStart', spot);
  }

  /** Goes through these places at an even pace, ten steps to each. */
  async slide(from: Spot, ...places: Spot[]): Promise<void> {
    let last = from;
    for (const place of places) {
      for (let step = 1; step <= steps; step++) {
        const at = (axis: 0 | 1) => last[axis] + ((place[axis] - last[axis]) * step) / steps;
        this.atMs += stepMs;
        await this.send('touchMove', [at(0), at(1)]);
      }
      last = place;
    }
  }

  /** A finger that rests before it lifts doesn't fling. */
  lift(restMs = 120): Promise<void> {
    this.atMs += restMs;
    return this.send('touchEnd');
  }

  async drag(from: Spot, ...places: Spot[]): Promise<void> {
    // The first move follows at once, or a busy machine would make a long press of it.
    await Promise.all([this.down(from), this.slide(from, ...places)]);
    await this.lift();
  }

  /** Lets go while it moves, so that what it scrolls glides on. */
  async flick(from: Spot, to: Spot): Promise<void> {
    await Promise.all([this.down(from), this.slide(from, to)]);
    await this.lift(stepMs / 2);
  }

  /** Several taps come as fast as a person can make them. */
  async tap(spot: Spot, times = 1): Promise<void> {
    const touches: Promise<void>[] = [];
    for (let tap = 0; tap < times; tap++) touches.push(this.down(spot), this.lift(30));
    await Promise.all(touches);
  }

  /** Two thumbs in turn, each down before the other one has left. */
  async tapWithTwo(...spots: Spot[]): Promise<void> {
    const thumbs = spots.map(([x, y], at) => ({ x, y, id: at % 2 }));
    const touches: Promise<void>[] = [];
    this.atMs = Math.max(Date.now(), this.atMs);
    const touch = (type: TouchType, points: TouchPoint[]) => {
      this.atMs += stepMs;
      touches.push(this.sendPoints(type, points));
    };
    for (const [at, thumb] of thumbs.entries()) {
      const others = at > 0 ? [thumbs[at - 1]!] : [];
      touch('touchStart', [...others, thumb]);
      if (at > 0) touch('touchEnd', others);
    }
    touches.push(this.lift(stepMs));
    await Promise.all(touches);
  }

  /** Slides a little, and lifts while a second finger is down, which then trembles before it lifts too. */
  async slideBeside([x, y]: Spot, to: Spot, other: Spot): Promise<void> {
    const second = { x: other[0], y: other[1], id: 1 };
    await this.down([x, y]);
    await this.slide([x, y], to);
    const touches: [TouchType, ...TouchPoint[]][] = [
      ['touchStart', { x: to[0], y: to[1], id: 0 }, second],
      ['touchEnd', { x: to[0], y: to[1], id: 0 }],
      ['touchMove', { ...second, y: second.y + 1 }],
      ['touchEnd'],
    ];
    for (const [type, ...points] of touches) {
      this.atMs += stepMs;
      await this.sendPoints(type, points);
    }
  }

  /** Rests on something for as long as `meanwhile` takes, such as the wait for a menu. */
  async hold(target: Locator, meanwhile: () => Promise<unknown>): Promise<void> {
    await this.down(await Finger.over(target));
    await meanwhile();
    this.atMs = Math.max(Date.now(), this.atMs);
    await this.lift();
  }

  private send(type: TouchType, ...spots: Spot[]): Promise<void> {
    return this.sendPoints(
      type,
      spots.map(([x, y]) => ({ x, y })),
    );
  }

  private async sendPoints(type: TouchType, touchPoints: TouchPoint[]): Promise<void> {
    const timestamp = this.atMs / 1000;
    this.device ??= this.page.context().newCDPSession(this.page);
    await (await this.device).send('Input.dispatchTouchEvent', { type, touchPoints, timestamp });
  }
}
