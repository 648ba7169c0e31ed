import phonePicture from '#assets/auth/phone-login.svg';
import wechatPicture from '#assets/auth/wechat-fill.svg';
import emailPicture from '#assets/images/settings-email.svg';
import { CorvaneCell } from '#shared/ui/cells/corvane-cell.tsx';
import { CorvaneCellTrailing } from '#shared/ui/cells/corvane-cell-trailing.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import styles from './corvane-account-binding-row.module.css';
import { CorvaneAccountIcon } from './corvane-account-icon.tsx';

export type CorvaneBindingKind = 'phone' | 'wechat' | 'apple' | 'email';

const pictures: Record<CorvaneBindingKind, string | undefined> = {
  phone: phonePicture,
  wechat: wechatPicture,
  apple: undefined,
  email: emailPicture,
};

interface CorvaneAccountBindingRowProps {
  kind: CorvaneBindingKind;
  title: string;
  /** What is bound. It moves under the title to make room for an action. */
  value?: string | undefined;
  /** What a tap does: "绑定". */
  action?: string | undefined;
  onTap?: (() => void) | undefined;
  testId?: string;
}

/** One way to sign in, and what the account has bound to it. */
export function CorvaneAccountBindingRow({
  kind,
  title,
  value,
  action,
  onTap,
  testId,
}: CorvaneAccountBindingRowProps) {
  const end = action ?? value;
  return (
    <CorvaneCell
      className={styles.row}
      minHeight={72}
      leading={<CorvaneAccountIcon filled asset={pictures[kind]} brandTint={kind === 'wechat'} />}
      title={title}
      subtitle={action && value && <FitWidth>{value}</FitWidth>}
      trailing={end && <CorvaneCellTrailing value={end} showArrow={onTap !== undefined} />}
      onTap={onTap}
      testId={testId}
    />
  );
}
