import { clsx } from 'clsx';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './show-corvane-cupertino-action-sheet.module.css';

export interface CorvaneActionSheetAction<T> {
  value: T;
  label: string;
  destructive?: boolean;
}

interface ActionSheetOptions {
  title?: string;
  message?: string;
}

/** Lets the person choose one of a few actions. "取消" and a tap outside give nothing. */
export function showCorvaneCupertinoActionSheet<T>(
  navigator: Navigator,
  actions: CorvaneActionSheetAction<T>[],
  options: ActionSheetOptions = {},
): Promise<T | undefined> {
  return navigator.push<T>(<ActionSheet actions={actions} {...options} />, {
    kind: 'sheet',
    name: 'actions',
    label: options.title ?? '选择操作',
  });
}

interface ActionSheetProps<T> extends ActionSheetOptions {
  actions: CorvaneActionSheetAction<T>[];
}

function ActionSheet<T>({ actions, title, message }: ActionSheetProps<T>) {
  const route = useRoute<T>();
  return (
    <div className={styles.sheet}>
      <div className={styles.group}>
        {(title ?? message) && (
          <div className={styles.heading}>
            {title && <h2 className={styles.title}>{title}</h2>}
            {message && <p id={route.textId}>{message}</p>}
          </div>
        )}
        {actions.map(({ value, label, destructive }) => (
          <CorvanePressable
            key={label}
            className={clsx(styles.action, destructive && styles.destructive)}
            onPressed={() => route.close(value)}
          >
            <CorvaneText>{label}</CorvaneText>
          </CorvanePressable>
        ))}
      </div>
      <CorvanePressable className={clsx(styles.action, styles.cancel)} onPressed={() => route.close()}>
        取消
      </CorvanePressable>
    </div>
  );
}
