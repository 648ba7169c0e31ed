import { isSessionExpired, SessionChangedException } from '#api/client/errors.ts';

type Phase =
  | { readonly name: 'calm' }
  | { readonly name: 'waiting'; readonly timer: ReturnType<typeof setTimeout> }
  | { readonly name: 'running' }
  | { readonly name: 'halted' }
  | { readonly name: 'stopped' };

interface ReauthenticationSteps {
  /** Disconnects every namespace. */
  pause(): void;
  /** Gets another token in place of the rejected one, if there is one. */
  renewToken(rejected: () => string | undefined): Promise<void>;
  /** Connects every namespace in use that isn't connected. */
  reconnect(): void;
}

/**
 * Decides when namespaces that lost their place authenticate again.
 *
 * | from          | when                                                                  | to      |
 * |---------------|-----------------------------------------------------------------------|---------|
 * | calm, waiting | a token is rejected, for the first time since all was ready           | running |
 * | calm          | rejected again, a handshake failed, or the server ended a namespace   | waiting |
 * | waiting       | 1, 2, 4, 8, 16 and from then on 32 s are over, or a client can't wait | running |
 * | running       | the token is renewed: the namespaces connect                          | calm    |
 * | running       | that failed                                                           | waiting |
 * | calm, running | the sign-in is gone                                                   | halted  |
 * | halted        | a client asks to connect                                              | running |
 * | any           | the connection is given up                                            | stopped |
 */
export class Reauthentication {
  readonly #steps: ReauthenticationSteps;
  #phase: Phase = { name: 'calm' };
  #runsSinceReady = 0;
  #rejectedToken: string | undefined;

  constructor(steps: ReauthenticationSteps) {
    this.#steps = steps;
  }

  rejected(token: string) {
    this.#rejectedToken = token;
    // A run under way compares its own token with this one.
    if (this.#runsSinceReady === 0 && this.#phase.name !== 'running') this.#run();
    else if (this.#phase.name === 'calm') this.#wait();
    this.#steps.pause();
  }

  handshakeFailed(error: unknown) {
    if (this.#phase.name === 'calm') this.#haltOrWait(error);
    this.#steps.pause();
  }

  endedByServer() {
    if (this.#phase.name === 'calm') this.#wait();
  }

  /** A client asks to connect. Answers whether that is seen to here. */
  takesOver(): boolean {
    if (this.#phase.name === 'waiting' || this.#phase.name === 'halted') this.#run();
    return this.#phase.name === 'running';
  }

  allReady() {
    this.#runsSinceReady = 0;
  }

  stop() {
    this.#enter({ name: 'stopped' });
  }

  async #run() {
    const running: Phase = { name: 'running' };
    this.#enter(running);
    this.#runsSinceReady += 1;
    try {
      await this.#steps.renewToken(() => this.#rejectedToken);
    } catch (error) {
      if (this.#phase === running) this.#haltOrWait(error);
      return;
    }
    if (this.#phase !== running) return;
    this.#enter({ name: 'calm' });
    this.#steps.reconnect();
  }

  #haltOrWait(error: unknown) {
    if (error instanceof SessionChangedException || isSessionExpired(error)) this.#enter({ name: 'halted' });
    else this.#wait();
  }

  #wait() {
    const seconds = 2 ** Math.min(Math.max(this.#runsSinceReady - 1, 0), 5);
    this.#enter({ name: 'waiting', timer: setTimeout(() => this.#run(), seconds * 1000) });
  }

  #enter(phase: Phase) {
    if (this.#phase.name === 'waiting') clearTimeout(this.#phase.timer);
    this.#phase = phase;
  }
}
