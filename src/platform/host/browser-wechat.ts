import type { Answers } from './answers.ts';
import type { LifecycleState } from './contract.ts';
import type { Incoming } from './incoming.ts';

const events = 'cn.kestrafe.corvane/wechat_open_sdk/events';

/**
 * WeChat agrees to everything. Its mini programs, and what a friend gets to see of a shared link, are pages of this
 * very site: they open above the app, which steps into the background for as long.
 */
export function browserWechat(
  incoming: Incoming,
  stepInto: (lifecycle: LifecycleState) => void,
): Answers['cn.kestrafe.corvane/wechat_open_sdk/methods'] {
  const show = async (address: string) => {
    stepInto('paused');
    await showPage(address);
    stepInto('resumed');
  };
  return {
    isWechatInstalled: () => true,
    authorize: ({ state }) => ({ state, code: 'browser-wechat-code' }),
    launchMiniProgram: ({ path }) => {
      void show(`/${path}`).then(() =>
        incoming.event(events, {
          type: 'MINI_PROGRAM_RESPONSE',
          errorCode: 0,
          receivedAtMillis: Date.now(),
        }),
      );
      return { accepted: true };
    },
    shareImage: () => ({ accepted: true }),
    shareWebpage: ({ url }) => {
      const { pathname, hash } = new URL(url);
      void show(pathname + hash);
      return { accepted: true };
    },
  };
}

/** Resolves when the person has closed the page. */
function showPage(address: string): Promise<void> {
  const dialog = document.createElement('dialog');
  dialog.style.cssText =
    'width: 100vw; max-width: none; height: 100vh; max-height: none; border: 0; padding: 0; background: #fff';
  const page = document.createElement('iframe');
  page.title = '微信';
  page.src = address;
  page.style.cssText = 'width: 100%; height: 100%; border: 0';
  const close = document.createElement('button');
  close.textContent = '返回澜栖汇';
  // Else the keys, and Escape with them, would go to the page inside.
  close.autofocus = true;
  close.style.cssText =
    'position: absolute; top: 8px; right: 8px; height: 36px; padding: 0 14px; border: 0; border-radius: 18px; font: 14px system-ui; background: #ffffffe6';
  close.addEventListener('click', () => dialog.close());
  // Escape closes this page, not one of the app's as well.
  dialog.addEventListener('keydown', (event) => event.stopPropagation());
  dialog.append(page, close);
  document.body.append(dialog);
  dialog.showModal();
  return new Promise((resolve) =>
    dialog.addEventListener('close', () => {
      dialog.remove();
      resolve();
    }),
  );
}
