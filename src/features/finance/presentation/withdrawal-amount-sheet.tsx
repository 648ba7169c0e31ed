/*
 * Asks for the amount of a withdrawal in a sheet and hands it back as the result of the
 * navigation. The typed text lives only in the sheet; on confirming, the domain's validation turns
 * it into cents or into a message. Nothing is paid out here: the caller gets a number and goes on
 * from there.
 */
import { useState } from 'react';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneInput } from '#shared/ui/forms/corvane-input.tsx';
import { CorvaneBottomSheet } from '#shared/ui/sheets/corvane-bottom-sheet.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { validateWithdrawalAmount } from '../domain/withdrawal-amount.ts';
import styles from './withdrawal-amount-sheet.module.css';

/** Asks how much is to be paid out, in cents; returns nothing when the technician closes the sheet. */
export const askWithdrawalAmount = (navigator: Navigator, withdrawableCents: number) =>
  navigator.push<number>(<WithdrawalAmountSheet withdrawableCents={withdrawableCents} />, {
    kind: 'sheet',
    name: 'withdrawalAmount',
  });

function WithdrawalAmountSheet({ withdrawableCents }: { withdrawableCents: number }) {
  // The type has to match the one given to push, since what is closed with here is what the
  // caller's promise resolves to.
  const route = useRoute<number>();
  const [text, setText] = useState('');
  const confirm = () => {
    // The absence of a message is what marks the amount as valid. Otherwise the sheet stays open
    // with the text untouched, so it can be corrected. Both the keyboard's submit and the button
    // come through here.
    const { amountCents, message } = validateWithdrawalAmount(text, withdrawableCents);
    if (message === undefined) route.close(amountCents);
    else CorvaneToast.info(message);
  };
  return (
    <CorvaneBottomSheet title="申请提现">
      <CorvaneText as="p" color="onSurfaceVariant">
        提现到开户时绑定的结算银行卡
      </CorvaneText>
      <CorvaneInput
        label="提现金额"
        hint="最低 1.00 元"
        prefix="¥ "
        keyboardType="decimal"
        autoFocus
        value={text}
        onChanged={setText}
        onSubmitted={confirm}
        className={styles.amount}
      />
      <CorvaneText as="p" variant="secondary" className={styles.note}>
        提现手续费由提现人承担。手续费确认后，实际到账金额 = 申请金额 - 手续费。
      </CorvaneText>
      <CorvaneButton type="tonal" size="large" expand label="确认提现" onPressed={confirm} />
    </CorvaneBottomSheet>
  );
}
