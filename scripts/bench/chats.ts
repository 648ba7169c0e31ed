import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { conversations } from '#demo/areas/conversations.ts';
import { realtime } from '#demo/areas/realtime.ts';
import { accountIdOf, people } from '#demo/people.ts';
import { technicians } from '#demo/world/technicians.ts';
import { inHangzhou, openTab, playPhone, signIn } from '../../tests/steps.ts';
import { measure, median, newVisitor, serve, slowdown } from './measuring.ts';
import { slowDownProcesses } from './slow-process.ts';

const runs = 7;
const storedMessages = 5000;
const [lin] = people;
const partner = technicians[0] as (typeof technicians)[number];

/** Resolves with the time at which a text first stands in a frame of the page. */
const drawnAt = (page: Page, text: string) =>
  page.evaluate(async (text) => {
    const isThere = () => document.querySelector('[data-route="chat"]')?.textContent?.includes(text);
    while (!isThere()) await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    return Date.now();
  }, text);

/** Types a letter every 150 ms until it is told to stop, and returns how long each one took to its frame. */
async function typeMeanwhile(page: Page, isOver: () => boolean): Promise<number[]> {
  const delays: number[] = [];
  const field = page.locator('[data-route="chat"]').getByRole('textbox');
  await field.focus();
  while (!isOver()) {
    delays.push(
      await page.evaluate(async () => {
        const typed = performance.now();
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
  actions.fill(partnerId, linId, storedMessages);

  const page = await newVisitor(browser);
  await playPhone(page, inHangzhou);
  await page.goto(demo.url);
  await signIn(page, lin);
  await openTab(page, '消息');
  const chat = page.getByText(partner.name, { exact: true }).first();
  const openChat = async () => {
    const tapped = await chat.evaluate((row: HTMLElement) => {
      row.click();
      return Date.now();
    });
    return (await drawnAt(page, '第 5000 条')) - tapped;
  };
  await openChat();
  await page.goBack();

  const endSlowness = await slowDownProcesses(browser);
  const openings: number[] = [];
  for (let run = 0; run < runs; run += 1) {
    openings.push(await openChat());
    await page.goBack();
    await page.locator('[data-route="chat"]').waitFor({ state: 'detached' });
  }

  await openChat();
  const arrivals: number[] = [];
  for (let run = 0; run < runs; run += 1) {
    const drawn = drawnAt(page, `新消息 ${run}`);
    const written = Date.now();
    actions.write(partnerId, linId, `新消息 ${run}`);
    arrivals.push((await drawn) - written);
  }

  actions.fill(partnerId, linId, storedMessages);
  let isCaughtUp = false;
  const typing = typeMeanwhile(page, () => isCaughtUp);
  const began = Date.now();
  demo.use(realtime).actions.loseConnections();
  const caughtUp = (await drawnAt(page, `第 ${2 * storedMessages} 条`)) - began;
  isCaughtUp = true;
  const delays = await typing;
  await endSlowness();
  await demo.close();

  console.log(`A chat with ${storedMessages} messages, with page and worker ${slowdown} times slower`);
  console.table({
    'from a tap in the list to its newest messages': `${median(openings).toFixed(0)} ms`,
    'from writing a message to its frame at the other side': `${median(arrivals).toFixed(0)} ms`,
    [`catching up ${storedMessages} events after a lost connection`]: `${caughtUp} ms`,
    'a letter typed meanwhile, until its frame': `${median(delays).toFixed(0)} ms, ${Math.max(...delays).toFixed(0)} at most`,
  });
});
