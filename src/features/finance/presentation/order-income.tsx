/*
 * Lists the income and refunds of orders, newest data coming from the shared transactions
 * provider. The provider's list state is passed on to the list content as it is, except for its
 * items, which are first narrowed to the types that have a title here. Tapping a row opens the
 * details of its transaction.
 */
import { useState } from 'react';
import type { WorkerFinanceTransactionModel } from '#api/worker-finance-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneListContent } from '#shared/ui/lists/corvane-list-content.tsx';
import { useProviderList } from '#shared/ui/lists/use-provider-list.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { workerTransactionsProvider } from '../application/worker-finance.ts';
import { openTransaction } from './finance-detail-sheets.tsx';
import { FinanceCard, FinanceRow, financeRowSeparator } from './finance-rows.tsx';

/** What orders have brought, and what customers got back of it. Withdrawals have a list of their own. */
export function OrderIncome() {
  const route = useRoute();
  const transactions = useProviderList(workerTransactionsProvider, '收入流水加载失败');
  // Stays undefined until items have loaded, so that loading isn't mistaken for an empty list.
  // Types without an entry in the titles, such as withdrawals, are dropped here.
  const income = transactions.items?.filter(({ type }) => type in orderTitles);
  // The same function on every render keeps rows as they are.
  const [incomeRow] = useState(() => (transaction: WorkerFinanceTransactionModel) => (
    <IncomeRow transaction={transaction} navigator={route} />
  ));
  // The ground is left out while nothing has loaded as well as for an empty result. Below, items
  // must come after the spread, or the unfiltered list would win.
  return (
    <FinanceCard isEmpty={!income || income.length === 0}>
      <CorvaneListContent
        {...transactions}
        items={income}
        itemBuilder={incomeRow}
        separator={financeRowSeparator}
        rowHeight={68}
        empty={<CorvaneEmpty type="data" title="暂无资金流水" />}
      />
    </FinanceCard>
  );
}

/**
 * Does two jobs: its keys decide which transactions are listed, and its values name them. Adding a
 * type here makes it appear in the list, with the refund icon unless the row's icon choice is
 * changed too.
 */
const orderTitles = lookupTable({
  ORDER_SETTLEMENT: '结算收入',
  ORDER_REFUND_REVERSAL: '售后退款',
});

interface IncomeRowProps {
  transaction: WorkerFinanceTransactionModel;
  navigator: Navigator;
}

/**
 * Puts the service before the kind of movement: a refund for a service named A reads A-售后退款.
 * Without a service name the transaction's own title stands alone. The icon follows the type, but
 * the tone follows the sign of the amount.
 */
function IncomeRow({ transaction, navigator }: IncomeRowProps) {
  const { type, serviceName, title, occurredAt, signedAmountCents, balanceAfterCents } = transaction;
  return (
    <FinanceRow
      icon={type === 'ORDER_SETTLEMENT' ? 'receipt' : 'refund'}
      tone={signedAmountCents > 0 ? 'green' : 'gray'}
      title={serviceName ? `${serviceName}-${orderTitles[type] ?? title}` : title}
      detail={dateTimeText(occurredAt).slice(5)}
      amountCents={signedAmountCents}
      note={`余额 ${yuanText(balanceAfterCents)}`}
      onTap={() => void openTransaction(navigator, transaction)}
    />
  );
}
