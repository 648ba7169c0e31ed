import { base64Of, bytesOfBase64 } from '#runtime/base64.ts';
import type { Host } from './host.ts';
import { HostError, HostMethodMissing } from './host.ts';
import { Incoming } from './incoming.ts';

/**
 * The bridge to the native host of a WebView. For whoever writes the native side:
 *
 * Before the page loads, inject an object named `corvaneHost` with one method, `postMessage(text)`, into the main
 * frame and for the app's own origin only (on Android: `WebViewCompat.addWebMessageListener` with that one origin,
 * not `addJavascriptInterface`, which every frame can reach). To speak to the page, run `corvaneReceive(text)` in it
 * on the UI thread, the text as a quoted string (on Android by `JSONObject.quote`). Each text is one message, a JSON
 * object:
 *
 * | message | direction | meaning |
 * |---|---|---|
 * | `{type: "call", id, channel, method, args}` | both | a call; `args` is a list of no or one value |
 * | `{type: "answer", id, value}` | both | the call with this id has ended well; `value` may be null |
 * | `{type: "error", id, code, message, details}` | both | it was refused |
 * | `{type: "missing", id}` | both | nobody knows that channel or method |
 * | `{type: "event", channel, value}` | to the page | an event |
 * | `{type: "eventError", channel, code, message, details}` | to the page | an event source reports a failure |
 * | `{type: "ready"}` | to the host | the page listens from now on; hold events and calls until then |
 *
 * Each side numbers its own calls, not always from 1 and within 32 bits; an id is answered exactly once, in any order.
 * Every call must be answered, those with nothing to say by null, and within the time that `answerLimits` of
 * `contract.ts` give it. Begin them in the order in which they come, or a page that is closed at once opens after it
 * was closed; a slow one holds up no other. Bytes travel as `{"$bytes": "<base64>"}` wherever they stand. A page that
 * was reloaded says `ready` again: forget the calls of the old one, end its tracking sessions and close its web views.
 * The channels, their methods and their values are those of `contract.ts`.
 *
 * ## The page
 *
 * It needs JavaScript and DOM storage, and HTTPS addresses: intercept the requests for its folder and answer them
 * with the usual content types, `text/javascript` and `application/wasm` among them. No other headers are needed, nor
 * cross-origin isolation.
 *
 * The album opens by the page's file inputs: answer `onShowFileChooser` with the system's picker for what the input
 * accepts, and with null when it was closed without a choice. Read its types and its mode yourself: the intent of
 * `createIntent()` may offer photos without videos, and one at a time. The camera and the microphone open by
 * `getUserMedia`: grant the app's own origin in `onPermissionRequest` whatever the app itself was granted. Let videos
 * play without a tap (on Android by `setMediaPlaybackRequiresUserGesture(false)`): a recording that reached its full
 * length is shown at once.
 *
 * Let the page go on while the app is in the background (on Android call neither `WebView.onPause` nor
 * `pauseTimers`): what somebody has written without a network is sent as soon as it is back, for as long as the phone
 * keeps the app.
 *
 * Cancel every navigation of the main frame away from the app's page (on Android in `shouldOverrideUrlLoading`):
 * links leave by `openLink`, and a page that took the app's place could speak to the host in its name.
 *
 * ## The window
 *
 * There is one window with one WebView: a second one finds the app "已在另一个窗口打开". On Android that is one activity with
 * `launchMode="singleTask"`, which notifications open too, and which handles all changes of the configuration itself
 * (`configChanges`). If it has to be made anew, destroy the old WebView first. The system may end the WebView's own
 * process to save memory: load the page in a new WebView and answer `onRenderProcessGone` with true, or the whole app
 * ends.
 *
 * Keep it in portrait, however the phone is held (on Android by `android:screenOrientation="portrait"`): no page is
 * made for less height.
 *
 * The page makes room for the system bars, the keyboard and large letters by itself, from what `Surroundings` say. So
 * that nothing counts twice, the WebView fills the whole window, edge to edge, and keeps its size: take the insets of
 * `systemBars()`, `displayCutout()` and `ime()` away before they reach it, and set its `textZoom` to 100.
 *
 * ## The manifest, on Android
 *
 * - `android:allowBackup="false"`: restored on another phone, the app's files can't be opened.
 * - Permissions beside the obvious ones: `MODIFY_AUDIO_SETTINGS`, without which a WebView records no sound, and
 *   `VIBRATE`.
 * - `<queries>` for WeChat and the maps, as `contract.ts` says.
 */
export class WebViewHost implements Host {
  readonly #native: NativeObject;
  readonly #incoming = new Incoming();
  readonly #waiting = new Map<number, Waiting>();
  /** Anywhere: a late answer to the page before this one must not pass for an answer to this one. */
  #lastId = Math.floor(Math.random() * 1e9);

  constructor(native: NativeObject) {
    this.#native = native;
    Object.assign(globalThis, { corvaneReceive: (text: string) => this.#receive(text) });
    this.#send({ type: 'ready' });
  }

  readonly invoke: Host['invoke'] = (channel, method, ...args) =>
    new Promise((resolve, reject) => {
      const id = ++this.#lastId;
      this.#waiting.set(id, { channel, method, resolve: resolve as (value: unknown) => void, reject });
      this.#send({ type: 'call', id, channel, method, args });
    });

  readonly events: Host['events'] = (channel, listener, onError) =>
    this.#incoming.listen(channel, listener, onError);

  readonly handle: Host['handle'] = (channel, method, handler) =>
    this.#incoming.handle(channel, method, handler);

  #send(message: OutgoingMessage): void {
    this.#native.postMessage(JSON.stringify(message, packBytes));
  }

  #receive(text: string): void {
    const message = JSON.parse(text, unpackBytes) as IncomingMessage;
    switch (message.type) {
      case 'call':
        void this.#answer(message);
        return;
      case 'event':
        this.#incoming.event(message.channel, message.value);
        return;
      case 'eventError':
        this.#incoming.eventError(message.channel, errorOf(message));
        return;
      default:
        this.#settle(message);
    }
  }

  #settle(message: Reply): void {
    const waiting = this.#waiting.get(message.id);
    if (waiting === undefined) return;
    this.#waiting.delete(message.id);
    if (message.type === 'answer') waiting.resolve(message.value ?? null);
    else if (message.type === 'error') waiting.reject(errorOf(message));
    else waiting.reject(new HostMethodMissing(waiting.channel, waiting.method));
  }

  async #answer({ id, channel, method, args }: Call): Promise<void> {
    try {
      const value = await this.#incoming.call(channel, method, args);
      this.#send({ type: 'answer', id, value: value ?? null });
    } catch (error) {
      if (error instanceof HostMethodMissing) this.#send({ type: 'missing', id });
      // The host learns that it failed, not how: an error's text may quote what the page keeps private.
      else this.#send({ type: 'error', id, code: 'APP_ERROR', message: '' });
    }
  }
}

type NativeObject = { postMessage(text: string): void };

type Waiting = {
  readonly channel: string;
  readonly method: string;
  readonly resolve: (value: unknown) => void;
  readonly reject: (error: Error) => void;
};

type Call = {
  readonly type: 'call';
  readonly id: number;
  readonly channel: string;
  readonly method: string;
  readonly args: readonly unknown[];
};
type Failure = { readonly code: string; readonly message?: string; readonly details?: unknown };
type Reply =
  | { readonly type: 'answer'; readonly id: number; readonly value: unknown }
  | ({ readonly type: 'error'; readonly id: number } & Failure)
  | { readonly type: 'missing'; readonly id: number };
type OutgoingMessage = Call | Reply | { readonly type: 'ready' };
type IncomingMessage =
  | Call
  | Reply
  | { readonly type: 'event'; readonly channel: string; readonly value: unknown }
  | ({ readonly type: 'eventError'; readonly channel: string } & Failure);

/** The object that a native host injected, if the page runs in one. */
export function nativeObject(): NativeObject | undefined {
  return (globalThis as { corvaneHost?: NativeObject }).corvaneHost;
}

function errorOf({ code, message, details }: Failure): HostError {
  return new HostError(code, message ?? '', details);
}

function packBytes(_key: string, value: unknown): unknown {
  return value instanceof Uint8Array ? { $bytes: base64Of(value) } : value;
}

function unpackBytes(_key: string, value: unknown): unknown {
  const packed = (value as { $bytes?: unknown } | null)?.$bytes;
  return typeof packed === 'string' ? bytesOfBase64(packed) : value;
}
