import { expect, test } from 'vitest';
import { accountCalls } from './testing/account-calls.ts';
import { orderCalls } from './testing/order-calls.ts';
import { recordRequest } from './testing/record-requests.ts';

/**
 * The files in `testing/requests` hold what each operation sends and the least that it accepts as an answer.
 * Change them with `vitest run -u`, and read the difference.
 */
test.each([...accountCalls, ...orderCalls])(
  '$name sends its requests and reads their answers',
  async ({ name, calls }) => {
    const requests: string[] = [];
    for (const [operation, call] of Object.entries(calls)) {
      requests.push(`${operation}\n${await recordRequest(call)}`.replaceAll('\n', '\n  '));
    }
    await expect(`${requests.join('\n\n')}\n`).toMatchFileSnapshot(`testing/requests/${name}.txt`);
  },
);
