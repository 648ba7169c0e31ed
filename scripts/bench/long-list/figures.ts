declare global {
  interface Window {
    /** What the measuring script asks the page for. */
    figures: typeof figures;
  }
}

const list = () => document.querySelector('[data-testid=list]') as HTMLElement;
const nextFrame = () => new Promise<number>(requestAnimationFrame);

export const figures = {
  /** From now on, `droppedFrames` returns the share of frames that the page was too busy to draw. */
  countFrames() {
    const start = performance.now();
    let frames = 0;
    let request = requestAnimationFrame(count);
    function count() {
      frames += 1;
      request = requestAnimationFrame(count);
    }
    figures.droppedFrames = () => {
      cancelAnimationFrame(request);
      return Math.max(0, 1 - (frames * 1000) / 60 / (performance.now() - start));
    };
  },
  droppedFrames: () => Number.NaN,

  /** How much of the list has come by, from 0 to 1. */
  progress: () => (list().scrollTop + list().clientHeight) / list().scrollHeight,

  /** Adds a page at the end of the list. Returns the milliseconds until it can be seen. */
  async timeToAddPage(): Promise<number> {
    list().scrollTop = list().scrollHeight;
    await new Promise((settled) => setTimeout(settled, 1000));
    const start = performance.now();
    document.querySelector('button')?.click();
    await nextFrame();
    // A message arrives after the frame was drawn.
    await new Promise((drawn) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = drawn;
      port2.postMessage(undefined);
    });
    return performance.now() - start;
  },
};
