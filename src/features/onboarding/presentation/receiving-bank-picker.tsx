/*
 * Opens a sheet with a searchable list of banks and resolves with the name that was tapped. The
 * names come through an asynchronous provider, and each change of the search text filters the
 * loaded list here, without another request. The choice travels back through the route, whose
 * closing settles the promise that the opening function returned.
 */
import { useState } from 'react';
import { receivingIndustryRepositoryProvider } from '#api/endpoints.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { asyncProvider, useProviders, useValue } from '#runtime/providers/index.ts';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneChatSearchField } from '#shared/ui/chat/corvane-chat-search-field.tsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import { CorvanePickerSheet } from '#shared/ui/pickers/corvane-picker-sheet.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { searchReceivingBanks } from '../domain/receiving-bank-directory.ts';
import styles from './receiving-bank-picker.module.css';

/** The names of the banks that money can be paid out to. */
const receivingBanksProvider = asyncProvider(
  'receivingBanks',
  (ref) => ref.read(receivingIndustryRepositoryProvider).listBankOptions(),
  { retry: false },
);

/** Lets the person choose one of the banks that money can be paid out to; returns nothing when they close it. */
export const showReceivingBankPicker = (navigator: Navigator, present: string) =>
  navigator.push<string>(<ReceivingBankPicker present={present} />, { kind: 'sheet', name: 'receivingBank' });

function ReceivingBankPicker({ present }: { present: string }) {
  const providers = useProviders();
  // Lives above the match, so the typed text stays while the list is loading, fails or is loaded
  // again.
  const [query, setQuery] = useState('');
  return (
    <CorvanePickerSheet title="选择银行" height={0.86}>
      <div className={styles.search}>
        <CorvaneChatSearchField hintText="搜索银行名称" value={query} onChanged={setQuery} />
      </div>
      {useValue(receivingBanksProvider).match({
        // A new search begins at the top.
        value: (banks) => <Banks key={query} banks={searchReceivingBanks(banks, query)} present={present} />,
        // The provider doesn't retry by itself, so the button has to reset it to make it load
        // again. The search field stays in place above the error.
        error: () => (
          <CorvaneErrorState
            title="银行列表加载失败"
            message="请重试后选择银行"
            actionLabel="重新加载"
            onAction={() => providers.reset(receivingBanksProvider)}
          />
        ),
        loading: () => <CorvaneProgress />,
      })}
    </CorvanePickerSheet>
  );
}

/**
 * The name is the React key, the value that goes back and what is compared with present, so the
 * names have to be unique. Present must match exactly: if it is empty or not in the list, no row
 * is selected, and the person can still choose one.
 */
function Banks({ banks, present }: { banks: readonly string[]; present: string }) {
  const route = useRoute<string>();
  // Covers both a search without a hit and a list that came back empty, since only the filtered
  // names arrive here.
  if (banks.length === 0) return <CorvaneEmpty type="search" title="未找到银行" />;
  return (
    <div className={styles.banks} role="radiogroup" aria-label="银行" onTouchMove={putKeyboardAway}>
      <CorvaneDividedRows indent={4} endIndent={4}>
        {banks.map((name) => (
          <CorvanePressable
            key={name}
            className={styles.bank}
            role="radio"
            aria-checked={name === present}
            onPressed={() => route.close(name)}
          >
            {name}
            <CorvaneSelectionIndicator selected={name === present} />
          </CorvanePressable>
        ))}
      </CorvaneDividedRows>
    </div>
  );
}
