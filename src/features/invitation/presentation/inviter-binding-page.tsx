/*
 * Loads the customer's binding and shows what fits it: the form for a code, the inviter who is
 * already bound, or the reason why nobody can be bound. The form passes a code through the
 * controller's `preview`, a dialog and then `confirm`. The controller renews the binding where it
 * may have changed, which takes the form off the page while the new answer is loading. Messages
 * that must outlast the form are therefore shown by the page itself.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import type { InviterBindingInfo, InviterBindingPreview } from '#api/customer-invitation-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useListen, useProviders, useValue } from '#runtime/providers/index.ts';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { CorvaneAvatar } from '#shared/ui/account/corvane-avatar.tsx';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { inviterBindingProvider } from '../application/customer-invitation.ts';
import { inviterFormProvider } from '../application/inviter-form-controller.ts';
import { CorvaneInvitationBackdrop } from './corvane-invitation-backdrop.tsx';
import { CorvaneInvitationCard } from './corvane-invitation-card.tsx';
import { CorvaneInvitationHero } from './corvane-invitation-hero.tsx';
import { CorvaneInviterCodeForm } from './corvane-inviter-code-form.tsx';
import styles from './inviter-binding-page.module.css';

/** Where a customer says who invited them: once, before the first order. */
export function InviterBindingPage() {
  const providers = useProviders();
  // An error comes first and loading second, even if there is still an earlier value. So a reload
  // unmounts the form along with the text typed into it.
  const { value: info, loading, hasError, error } = useValue(inviterBindingProvider);
  // Listened to here and not in `BindingForm`: a refusal about the account has the binding loaded
  // again, and the form with its error text goes away. Messages about the code alone have no
  // `showToast` and stay at the field.
  useListen(inviterFormProvider, ({ showToast, message }) => {
    if (showToast && message) CorvaneToast.info(message);
  });
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="绑定邀请人" foregroundColor="#191a18" />}
      backgroundColor="#fffaef"
      className={styles.page}
    >
      {/* What was known before a reload or a failure may be outdated, and there is only one try. */}
      {hasError ? (
        <CorvaneFetchErrorState
          error={error}
          title="无法加载邀请人信息"
          onRetry={() => providers.reset(inviterBindingProvider)}
        />
      ) : loading || !info ? (
        <CorvaneProgress />
      ) : (
        <CorvaneInvitationBackdrop>
          <div className={styles.content}>{contentFor(info)}</div>
        </CorvaneInvitationBackdrop>
      )}
    </CorvanePage>
  );
}

/**
 * Returning early for `notEligible` also narrows the type to what the hero accepts. The other
 * three values get the hero, one card of their own and the rules.
 */
function contentFor(info: InviterBindingInfo): ReactNode {
  if (info.eligibility === 'notEligible') return <UnavailableBindingCard />;
  return (
    <>
      <CorvaneInvitationHero eligibility={info.eligibility} />
      {info.eligibility === 'canBind' && <BindingForm />}
      {info.eligibility === 'alreadyBound' && <BoundInviterCard inviter={info} />}
      {info.eligibility === 'hasOrders' && <OrderNotice />}
      <RulesCard />
    </>
  );
}

/**
 * Mounted while the binding says `canBind`, which `preview` checks once more before it asks.
 */
function BindingForm() {
  const providers = useProviders();
  const route = useRoute();
  const { phase, message } = useValue(inviterFormProvider);
  const form = () => providers.notifier(inviterFormProvider);

  // The controller stays in phase `confirm` while the dialog is open, so this must end in
  // `confirm` or `cancel`. Otherwise the form would stay busy and no further code could be
  // checked. The success message needs both a finished binding and a page that could be closed.
  const bind = async (code: string) => {
    putKeyboardAway();
    const inviter = await form().preview(code);
    // Covers a refused code, a failed request and a check that wasn't started. Where there is a
    // reason to show, the controller has already put it into its state.
    if (!inviter) return;
    const isConfirmed = await showCorvaneConfirmDialog(route, '确认', '确认绑定邀请人？', {
      message: <InviterToConfirm inviter={inviter} code={code} />,
    });
    // Declining leaves the code in the field and makes it editable again.
    if (!isConfirmed) form().cancel();
    // The form itself may be gone by now, since the binding is loaded again.
    else if ((await form().confirm(code)) && route.close()) CorvaneToast.success('邀请人已绑定');
  };

  // During `confirm` the form is busy but not loading: it waits for the person in the dialog and
  // not for the backend.
  return (
    <CorvaneInviterCodeForm
      onSubmit={bind}
      busy={phase !== 'idle'}
      loading={phase === 'preview' || phase === 'submit'}
      errorText={message}
      onChanged={() => form().clearError()}
    />
  );
}

const InviterToConfirm = ({ inviter, code }: { inviter: InviterBindingPreview; code: string }) => (
  <div className={styles.confirmation}>
    <InviterAvatar url={inviter.avatarUrl} radius={24} />
    <CorvaneText className={styles.name} testId="inviterConfirmName">
      {inviterName(inviter.displayName)}
    </CorvaneText>
    <span>邀请码：{code}</span>
    <CorvaneText variant="secondary">绑定后不可更换，请确认邀请人无误。</CorvaneText>
  </div>
);

/**
 * The icon is half as wide as the avatar: a radius of 24 makes a circle of 48 with an icon of 24.
 */
const InviterAvatar = ({ url, radius }: { url: string | undefined; radius: number }) => (
  <CorvaneAvatar
    imageUrl={url}
    radius={radius}
    fallback={<CorvaneIcon icon="person" size={radius} />}
    semanticLabel="邀请人头像"
  />
);

/**
 * `||` and not `??`, since a name of spaces is trimmed to an empty string and needs the substitute
 * too.
 */
const inviterName = (name: string | undefined) => name?.trim() || '未设置昵称的用户';

/**
 * Without `invitedAt` there is no date to format, and `Notice` leaves out the second line.
 */
function BoundInviterCard({ inviter }: { inviter: InviterBindingInfo }) {
  const { displayName, avatarUrl, invitedAt } = inviter;
  return (
    <Notice
      picture={<InviterAvatar url={avatarUrl} radius={32} />}
      title={inviterName(displayName)}
      text={invitedAt && `绑定时间：${dateTimeText(invitedAt)}`}
    />
  );
}

const OrderNotice = () => (
  <Notice
    picture={
      <span className={styles.badge}>
        <CorvaneIcon icon="document" size={32} />
      </span>
    }
    title="您已有下单记录"
    text="根据活动规则，用户在首次下单前才能绑定邀请人。"
  />
);

/**
 * There is no inviter to picture, so the avatar gets no address and shows its fallback, the
 * shield.
 */
const UnavailableBindingCard = () => (
  <Notice
    picture={
      <CorvaneAvatar imageUrl={undefined} radius={32} fallback={<CorvaneIcon icon="shield" size={32} />} />
    }
    title="暂不可绑定"
    text="当前账号暂不支持绑定邀请人。"
  />
);

interface NoticeProps {
  picture: ReactNode;
  title: string;
  /**
   * Left out of the card when it is missing or empty.
   */
  text?: string | undefined;
}

/** The state of the binding, where nothing can be bound. */
function Notice({ picture, title, text }: NoticeProps) {
  // Above this scale the picture and the texts get the stacked layout; at exactly 1.4 they don't.
  // The hero switches at the same value, so change both together.
  const isTextLarge = useTextScale() > 1.4;
  return (
    <CorvaneInvitationCard padding={20}>
      <div className={clsx(styles.notice, isTextLarge && styles.stacked)}>
        {picture}
        <div className={styles.noticeTexts}>
          <CorvaneText as="h2" className={styles.name}>
            {title}
          </CorvaneText>
          {text && <CorvaneText variant="secondary">{text}</CorvaneText>}
        </div>
      </div>
    </CorvaneInvitationCard>
  );
}

/**
 * Stands below the card for each eligibility but `notEligible`. The first rule is the reason
 * behind `hasOrders`, and the second is why a bound customer gets no form.
 */
const RulesCard = () => (
  <div className={styles.rules} data-testid="inviterActivityRules">
    <h2 className={styles.rulesTitle}>
      <CorvaneIcon icon="info" size={18} color="#7d807d" />
      活动说明
    </h2>
    <p>1. 仅首次下单前可绑定邀请人</p>
    <p>2. 绑定后不可更换，如有疑问请联系客服</p>
  </div>
);
