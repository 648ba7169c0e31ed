import smsOutline from '#assets/auth/sms-outline.svg';
import invitation from '#assets/images/profile-invitation-background.svg';
import workbench from '#assets/images/profile-workbench-background.svg';
import permission from '#assets/images/settings-permission.svg';
import { CorvaneBlockedAccountCard } from '#features/account-blocks/presentation/corvane-blocked-account-card.tsx';
import { CorvaneProfileSceneCard } from '#features/my-page/presentation/corvane-profile-scene-card.tsx';
import { CorvaneProfileSettingsButton } from '#features/my-page/presentation/corvane-profile-settings-button.tsx';
import { CorvaneAccountBindingRow } from '#features/profile/presentation/corvane-account-binding-row.tsx';
import { CorvaneAccountIcon } from '#features/profile/presentation/corvane-account-icon.tsx';
import { CorvaneReviewRatingIndicator } from '#features/reviews/presentation/corvane-review-rating-indicator.tsx';
import { CorvaneWorkerBadge } from '#features/workers/presentation/corvane-worker-badge.tsx';
import { CorvaneAvatar } from '#shared/ui/account/corvane-avatar.tsx';
import { CorvaneAvatarPlaceholder } from '#shared/ui/account/corvane-avatar-placeholder.tsx';
import { CorvaneBadge } from '#shared/ui/account/corvane-badge.tsx';
import { CorvaneLoginIcon } from '#shared/ui/account/corvane-login-icon.tsx';
import { CorvaneProfileStyle } from '#shared/ui/account/corvane-profile-style.ts';
import { CorvaneSupportAvatar } from '#shared/ui/account/corvane-support-avatar.tsx';
import { CorvaneWorkerAvatar } from '#shared/ui/account/corvane-worker-avatar.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import moon from '../pictures/moon.svg?no-inline';
import { type KitSection, Sample } from './kit-page.tsx';

const tap = () => {};

export const accountSection: KitSection = {
  id: 'account',
  title: '账号与头像',
  Pieces: () => (
    <>
      <Sample name="CorvaneAvatar: a picture, none, a letter, square, square without a picture">
        <CorvaneAvatar imageUrl={moon} radius={28} semanticLabel="小月的头像" />
        <CorvaneAvatar imageUrl=" " radius={28} />
        <CorvaneAvatar imageUrl={null} radius={28} fallback="林" backgroundColor="#f6efe4" />
        <CorvaneAvatar imageUrl={moon} radius={28} borderRadius={16} />
        <CorvaneAvatar imageUrl={undefined} radius={28} borderRadius={16} />
      </Sample>
      <Sample name="CorvaneWorkerAvatar, CorvaneAvatarPlaceholder, CorvaneSupportAvatar">
        <CorvaneWorkerAvatar radius={28} />
        <div style={{ width: 72, height: 80 }}>
          <CorvaneAvatarPlaceholder />
        </div>
        <CorvaneSupportAvatar />
        <CorvaneSupportAvatar size={52} />
      </Sample>
      <Sample name="CorvaneBadge: 0, 7, 99, 100">
        {[0, 7, 99, 100].map((count) => (
          <div key={count} style={{ padding: '8px 16px' }}>
            <CorvaneBadge count={count}>
              <CorvaneIcon icon="bell" size={28} />
            </CorvaneBadge>
          </div>
        ))}
      </Sample>
      <Sample name="CorvaneAccountBindingRow in CorvaneDividedRows" bare>
        <CorvaneSurfaceCard>
          <CorvaneDividedRows indent={68} endIndent={0}>
            <CorvaneAccountBindingRow
              kind="phone"
              title="手机号"
              value="138****8000"
              action="更换"
              onTap={tap}
            />
            <CorvaneAccountBindingRow kind="wechat" title="微信" />
            <CorvaneAccountBindingRow kind="apple" title="Apple" value="暂未开放" />
            <CorvaneAccountBindingRow kind="email" title="邮箱" action="绑定" onTap={tap} />
          </CorvaneDividedRows>
        </CorvaneSurfaceCard>
      </Sample>
      <Sample name="CorvaneAccountIcon, CorvaneLoginIcon, CorvaneProfileSettingsButton">
        <CorvaneAccountIcon asset={permission} />
        <CorvaneAccountIcon asset={permission} filled />
        <CorvaneLoginIcon asset={smsOutline} />
        <CorvaneProfileSettingsButton onPressed={tap} />
      </Sample>
      <Sample name="CorvaneProfileSceneCard on the profile's page colour" bare>
        <div
          style={{
            display: 'grid',
            gap: 12,
            padding: '12px 0',
            background: CorvaneProfileStyle.pageBackground,
          }}
        >
          <CorvaneProfileSceneCard
            featured
            title="邀请有礼"
            subtitle="分享邀请码 邀请好友"
            image={invitation}
            onTap={tap}
          />
          <CorvaneProfileSceneCard
            title="技师工作台"
            subtitle="管理订单与服务"
            image={workbench}
            onTap={tap}
          />
        </div>
      </Sample>
      <Sample name="CorvaneBlockedAccountCard: as it is, being removed, narrow" bare>
        <div style={{ display: 'grid', gap: 12 }}>
          <CorvaneBlockedAccountCard
            displayName="小月"
            avatarUrl={moon}
            blockedAt={new Date(2026, 2, 5, 9, 7)}
            onRemove={tap}
          />
          <CorvaneBlockedAccountCard
            displayName="名字很长很长的一位用户，要占两行"
            avatarUrl={null}
            blockedAt={new Date(2026, 10, 25, 23, 59)}
            removing
            onRemove={tap}
          />
          <div style={{ width: 280 }}>
            <CorvaneBlockedAccountCard
              displayName="小月"
              avatarUrl={moon}
              blockedAt={new Date(2026, 2, 5, 9, 7)}
              onRemove={tap}
            />
          </div>
        </div>
      </Sample>
      <Sample name="CorvaneWorkerBadge, CorvaneReviewRatingIndicator">
        <CorvaneWorkerBadge label="金牌技师" />
        <CorvaneWorkerBadge label="本地好评前十" />
        {[1, 2, 3, 4, 5].map((rating) => (
          <CorvaneReviewRatingIndicator key={rating} rating={rating} />
        ))}
      </Sample>
    </>
  ),
};
