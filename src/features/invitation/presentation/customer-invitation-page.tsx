/*
 * Shows the customer's own invitation code with ways to copy it, and below it an entry that leads
 * to the page for binding an inviter. The code and the binding come from two providers. The cards
 * wait for the code alone, while the entry shows by itself how the binding is doing. Pulling down
 * loads both again.
 */
import gift from '#assets/images/invitation-gift-reference.svg';
import { invitationEnabledProvider } from '#features/client-features/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { copyText } from '#shared/presentation/copy-text.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneDisclosureCell } from '#shared/ui/cells/corvane-disclosure-cell.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import { customerInvitationProvider, inviterBindingProvider } from '../application/customer-invitation.ts';
import { openInviterBinding } from '../routes.ts';
import { CorvaneInvitationCard } from './corvane-invitation-card.tsx';
import styles from './customer-invitation-page.module.css';

/** The customer's code to hand out, and the way to say whose code brought them here. */
export function CustomerInvitationPage() {
  // Decided before `Content` is mounted, so this page asks for neither the code nor the binding
  // while invitations are switched off.
  if (!useValue(invitationEnabledProvider)) {
    return (
      <CorvanePage appBar={<CorvaneAppBar title="邀请好友" />} className={styles.closed}>
        邀请功能暂未开放
      </CorvanePage>
    );
  }
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="邀请好友" backgroundColor="#fffaf5" foregroundColor="#24170f" />}
      backgroundColor="#fff6ec"
      scrollsInside
    >
      <Content />
    </CorvanePage>
  );
}

function Content() {
  const providers = useProviders();
  // The pull lasts until the code is loaded. The binding is only marked as outdated and not waited
  // for, so a slow or failed load of it doesn't hold up the pull: the entry shows that itself.
  const refresh = () => {
    providers.invalidate(inviterBindingProvider);
    return providers.refresh(customerInvitationProvider);
  };
  return (
    <Loaded from={customerInvitationProvider} failure="邀请信息加载失败">
      {({ inviteCode }) => (
        <CorvaneRefresh className={styles.cards} onRefresh={refresh}>
          <InviteCodeCard code={inviteCode} />
          <CorvaneInvitationCard>
            <InviterBindingEntry />
          </CorvaneInvitationCard>
        </CorvaneRefresh>
      )}
    </Loaded>
  );
}

/**
 * An empty code is a valid state: a placeholder takes its place, the copy button and the icon are
 * left out, and the hint asks the customer to refresh.
 */
function InviteCodeCard({ code }: { code: string }) {
  const copy = useAction(() => copyText(code, '邀请码已复制'));
  // Undefined without a code and while copying is under way. The code itself and the button below
  // share it, so a second tap on either starts no second copy.
  const onCopy = code && !copy.isBusy ? () => void copy.run() : undefined;
  return (
    <CorvaneInvitationCard padding={16}>
      <div className={styles.heading}>
        <CorvaneText as="h2">我的邀请码</CorvaneText>
        <img src={gift} width={44} height={44} alt="" />
      </div>
      <CorvanePressable className={styles.code} onPressed={onCopy}>
        <FitWidth>{code || '暂无邀请码'}</FitWidth>
        {code && <CorvaneIcon icon="copy" size={22} color="#ff5b21" />}
      </CorvanePressable>
      <CorvaneText as="p" className={styles.hint}>
        {code ? '好友首次下单前填写，绑定后不可更换' : '下拉刷新后重试'}
      </CorvaneText>
      {code && (
        <CorvaneButton
          expand
          size="large"
          icon="copy"
          label="复制邀请码"
          foregroundColor="#ffffff"
          className={styles.copy}
          onPressed={onCopy}
          testId="copyInvitationCode"
        />
      )}
    </CorvaneInvitationCard>
  );
}

/** Shows who invited the customer, and opens the page where they can enter it. */
function InviterBindingEntry() {
  const providers = useProviders();
  const route = useRoute();
  const binding = useValue(inviterBindingProvider);
  // Marked as outdated before the page opens, because that page offers the form by what the
  // binding says. It shows its progress until the new answer is there. What comes of it isn't
  // awaited here.
  const open = () => {
    providers.invalidate(inviterBindingProvider);
    void openInviterBinding(route);
  };
  return (
    <CorvaneDisclosureCell
      title={binding.value?.eligibility === 'alreadyBound' ? '邀请关系' : '绑定邀请人'}
      value={binding.match({
        // A blank name counts as none: "  " is trimmed to nothing and gives the general text.
        // `hasOrders` and `notEligible` share the last text.
        value: ({ eligibility, displayName }) => {
          if (eligibility === 'alreadyBound') return displayName?.trim() || '已绑定';
          return eligibility === 'canBind' ? '未绑定' : '不可绑定';
        },
        // The cell can still be tapped after a failure, and tapping it loads the binding again.
        error: () => '点击查看',
        loading: () => '加载中',
      })}
      onTap={open}
      testId="profileInviterBindingEntry"
    />
  );
}
