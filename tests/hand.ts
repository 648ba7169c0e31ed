import type { CDPSession, Locator, Page } from '@playwright/test';

interface Point {
  x: number;
  y: number;
}

/** The fingers of one hand on the screen. */
export class Hand {
  readonly #devtools: CDPSession;
  #fingers: Point[] = [];

  private constructor(devtools: CDPSession) {
    this.#devtools = devtools;
  }

  static async on(page: Page) {
    return new Hand(await page.context().newCDPSession(page));
  }

  async down(...fingers: Point[]) {
    this.#fingers = fingers;
    await this.#send('touchStart');
  }

  /** Moves each finger by the way given for it; all by the first one if there is no other. */
  async move(...ways: Point[]) {
    const from = this.#fingers;
    const steps = 10;
    for (let step = 1; step <= steps; step += 1) {
      this.#fingers = from.map(({ x, y }, finger) => {
        const way = ways[finger] ?? (ways[0] as Point);
        return { x: x + (way.x * step) / steps, y: y + (way.y * step) / steps };
      });
      await this.#send('touchMove');
    }
  }

  /** Keeps still for a moment: what it lets go of then isn't thrown. */
  pause() {
    return new Promise((resolve) => setTimeout(resolve, 80));
  }

  async up() {
    this.#fingers = [];
    await this.#send('touchEnd');
  }

  async drag(from: Point, way: Point) {
    await this.down(from);
    await this.move(way);
    await this.up();
  }

  /** Drags without throwing: what it moved stays where the finger left it. */
  async place(from: Point, way: Point) {
    await this.down(from);
    await this.move(way);
    await this.pause();
    await this.up();
  }

  /** Reads on in a list until a row comes up: those further down aren't there before. */
  async readOnTo(row: Locator) {
    for (let tries = 0; tries < 50 && !(await row.isVisible()); tries += 1) {
      await this.place({ x: 180, y: 600 }, { x: 4, y: -350 });
    }
  }

  #send(type: 'touchStart' | 'touchMove' | 'touchEnd') {
    const touchPoints = this.#fingers.map((point, id) => ({ ...point, id }));
    return this.#devtools.send('Input.dispatchTouchEvent', { type, touchPoints });
  }
}
