/*
 * Measures a chat with a long history in a real browser: flinging it, opening it, receiving single
 * messages and catching up after a lost connection. All steps share one demo backend and one page,
 * so their order matters: the flings run under a throttle of their own, which is lifted before the
 * browser's processes are slowed down for the rest. Times from the page and from this script are
 * subtracted from each other, which works because both read the clock of the same machine.
 */
import { join } from 'node:path';
import type { Browser, Page } from '@playwright/test';
import { conversations } from '#demo/areas/conversations.ts';
import { realtime } from '#demo/areas/realtime.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { technicians } from '#demo/world/technicians.ts';
import { inHangzhou, openTab, playPhone, signIn } from '../../tests/steps.ts';
import { compareFlings, newBarePage } from './flings.ts';
import { measure, median, newOwner, serve, slowDown, slowdown } from './measuring.ts';
import { slowDownProcesses } from './slow-process.ts';

const runs = 7;
const storedMessages = 5000;
const eventsInRequest = 100;
const [lin] = people;
const partner = technicians[0] as (typeof technicians)[number];

/** Resolves with the time at which the first frame with a text is painted. */
const drawnAt = (page: Page, text: string) =>
  page.evaluate(async (text) => {
    // Looks once per frame, and keeps waiting while there is no chat page at all. A text that
    // never comes keeps it waiting.
    while (!document.querySelector('[data-route="chat"]')?.textContent?.includes(text)) {
      await new Promise(requestAnimationFrame);
    }
    // Before a frame is painted, nothing else gets its turn.
    const { port1, port2 } = new MessageChannel();
    await new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage(undefined);
    });
    // Wall-clock time, since callers compare it with moments taken outside the page, where
    // performance.now() has another origin.
    return Date.now();
  }, text);

/** When the first events after a moment had arrived in the page. */
const fetchedAt = (page: Page, since: number) =>
  page.evaluate((since) => {
    // Entries count from the page's time origin, so adding it makes them comparable with
    // Date.now(): an origin of 1,000,000 and a start of 250 give 1,000,250. Requests that began
    // before the moment are left out.
    const fetched = performance
      .getEntriesByType('resource')
      .filter(
        ({ name, startTime }) => name.includes('/events?') && startTime + performance.timeOrigin > since,
      )
      .map((request) => (request as PerformanceResourceTiming).responseEnd + performance.timeOrigin);
    // With no matching request this is Infinity.
    return Math.min(...fetched);
  }, since);

/** Types a letter every 150 ms until it is told to stop, and returns how long each one took to its frame. */
async function typeMeanwhile(page: Page, isOver: () => boolean): Promise<number[]> {
  const delays: number[] = [];
  const field = page.locator('[data-route="chat"]').getByRole('textbox');
  await field.focus();
  // Asks only between letters, so it ends up to a pause after being told. Letters never overlap:
  // while the page is stuck, one letter takes the whole delay.
  while (!isOver()) {
    delays.push(
      await page.evaluate(async () => {
        const typed = performance.now();
        // Edits the focused field as typing would, so the page's input handling is part of the
        // time.
        document.execCommand('insertText', false, '在');
        await new Promise(requestAnimationFrame);
        return performance.now() - typed;
      }),
    );
    await page.waitForTimeout(150);
  }
  return delays;
}

await measure(async (browser, folder) => {
  const demo = await serve(join(folder, 'app'), {});
  demo.control.takeOver();
  const { actions } = demo.use(conversations);
  const [linId, partnerId] = [accountIdOf(lin), partner.accountId];
  // Filling returns the text of the newest message, which serves below as the sign that the chat
  // has been drawn.
  const newest = actions.fill(partnerId, linId, storedMessages);

  const owner = await newOwner(folder);
  const page = await owner.newPage();
  await playPhone(page, inHangzhou);
  await page.goto(demo.url);
  await signIn(page, lin);
  await openTab(page, '消息');
  const chat = page.getByTestId('messagesInbox').getByText(partner.name, { exact: true });
  const openChat = async () => {
    // Click and clock reading both happen inside the page, so the way from this script to the
    // browser isn't counted.
    const tapped = await chat.evaluate((row: HTMLElement) => {
      row.click();
      return Date.now();
    });
    return (await drawnAt(page, newest)) - tapped;
  };
  const closeChat = async () => {
    await page.goBack();
    // The old chat must have left the document, or the next opening would find its text there and
    // end at once.
    await page.waitForFunction(() => !document.querySelector('[data-route="chat"]'));
  };
  // This first opening isn't timed. It brings up the chat that the flings need.
  await chat.tap();
  await drawnAt(page, newest);
  const bare = await newBarePage(browser, demo.url);
  const [slowness] = await Promise.all([slowDown(page), slowDown(bare)]);
  const flings = await compareFlings(page, bare);
  // A rate of 1 lifts the throttle, so that it doesn't add to the slowing of whole processes that
  // follows.
  await slowness.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await bare.close();
  await closeChat();

  const endSlowness = await slowDownProcesses(owner.browser() as Browser);
  const openings: number[] = [];
  for (let run = 0; run < runs; run += 1) {
    openings.push(await openChat());
    await closeChat();
  }

  await openChat();
  const arrivals: number[] = [];
  const drawings: number[] = [];
  for (let run = 0; run < runs; run += 1) {
    // Nobody writes while the last message is still being marked as read.
    await page.waitForTimeout(500);
    // The browser only notes so many requests.
    await page.evaluate(() => performance.clearResourceTimings());
    // Starts watching before the message is written, so the wait is already under way when it
    // arrives.
    const drawn = drawnAt(page, `新消息 ${run}`);
    const written = Date.now();
    actions.write(partnerId, linId, `新消息 ${run}`);
    arrivals.push((await drawn) - written);
    // The part after the network: written at 1000, fetched by 1040 and drawn at 1100 gives 100 for
    // the arrival and 60 here.
    drawings.push((await drawn) - (await fetchedAt(page, written)));
  }

  const last = actions.fill(partnerId, linId, storedMessages);
  let isCaughtUp = false;
  const typing = typeMeanwhile(page, () => isCaughtUp);
  const pulls = () => demo.control.requests('GET /account/conversations/*/events').length;
  // Taken before the connections are lost, so the first request beyond this number marks the
  // return.
  const pullsBefore = pulls();
  demo.use(realtime).actions.loseConnections();
  const drawn = drawnAt(page, last);
  // The connection comes back after a second or so, whatever the phone.
  while (pulls() === pullsBefore) await new Promise((resolve) => setTimeout(resolve, 5));
  // Begins at the first new pull, seen within about 5 ms, so the wait for the reconnection is left
  // out.
  const began = Date.now();
  const caughtUp = (await drawn) - began;
  // Has to be set before the typing is awaited, because its loop ends on nothing else.
  isCaughtUp = true;
  const delays = await typing;
  // Most of it is the way there and back, which also tells a busy machine.
  const emptyRequests = await page.evaluate(async (count) => {
    const began = performance.now();
    for (let index = 0; index < count; index += 1) await fetch('/api/v1/public/auth/providers');
    return performance.now() - began;
  }, storedMessages / eventsInRequest);
  await endSlowness();
  await owner.close();
  await demo.close();

  console.log(`A chat with ${storedMessages} messages, with page and worker ${slowdown} times slower`);
  console.table(flings);
  console.table({
    'from a tap in the list to its newest messages': `${median(openings).toFixed(0)} ms`,
    'from writing a message to its frame at the other side': `${median(arrivals).toFixed(0)} ms`,
    'of which from its arrival on': `${median(drawings).toFixed(0)} ms`,
    [`catching up ${storedMessages} events in the open chat`]: `${caughtUp} ms`,
    'as many requests that bring nothing': `${emptyRequests.toFixed(0)} ms`,
    'a letter typed meanwhile, until its frame': `${median(delays).toFixed(0)} ms, ${Math.max(...delays).toFixed(0)} at most`,
  });
});
