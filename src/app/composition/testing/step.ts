import type { RequestPattern } from '#demo/control.ts';
import type { World } from '#demo/testing/open-world.ts';
import type { AnyCommand, Providers } from '#runtime/providers/index.ts';

/** One change that a person makes, and whose request or answer gets lost. */
export interface Step {
  /** Nothing for what has another shape: a new password ends the sign-in. */
  readonly command?: AnyCommand;
  /** What gets lost. */
  readonly request: RequestPattern;
  readonly run: (app: Providers, world: World) => Promise<unknown>;
  /** How often it has happened, as the backend says. */
  readonly times: (app: Providers, world: World) => number | Promise<number>;
  /** Takes it back. Then it can be done once more. */
  readonly undo?: (app: Providers, world: World) => Promise<unknown>;
  /** Its page looks how things are before each try, and notes that in the input. */
  readonly looksBefore?: true;
  /** Sending it again does no harm. */
  readonly mayRepeat?: true;
}
