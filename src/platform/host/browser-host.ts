import { type Answers, findAnswer } from './answers.ts';
import { browserAnswers } from './browser-answers.ts';
import { watchBackButton } from './browser-back.ts';
import { type Host, HostMethodMissing } from './host.ts';
import { type CallScript, startHostScript } from './host-script.ts';
import { Incoming } from './incoming.ts';

/** Does the native host's job with the web's own means, so that every flow runs on a desktop. */
export class BrowserHost implements Host {
  readonly #incoming = new Incoming();
  readonly #answers: Answers = browserAnswers(this.#incoming);
  readonly #script: CallScript | undefined = startHostScript(this.#incoming);

  constructor() {
    watchBackButton(() => this.#incoming.call('cn.kestrafe.customer/platform', 'back', []));
  }

  readonly invoke: Host['invoke'] = async (channel, method, ...args) => {
    const answer = this.#script?.(channel, method, args) ?? findAnswer(this.#answers, channel, method);
    if (answer === undefined) throw new HostMethodMissing(channel, method);
    return (await answer(...args)) as never;
  };

  readonly events: Host['events'] = (channel, listener, onError) =>
    this.#incoming.listen(channel, listener, onError);

  readonly handle: Host['handle'] = (channel, method, handler) =>
    this.#incoming.handle(channel, method, handler);
}
