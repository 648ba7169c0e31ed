import emailPicture from '#assets/images/settings-email.svg';
import infoPicture from '#assets/images/settings-info.svg';
import { CorvaneCell } from '#shared/ui/cells/corvane-cell.tsx';
import { CorvaneCellTrailing } from '#shared/ui/cells/corvane-cell-trailing.tsx';
import { CorvaneDisclosureCell } from '#shared/ui/cells/corvane-disclosure-cell.tsx';
import { CorvaneSettingsGroup } from '#shared/ui/cells/corvane-settings-group.tsx';
import { type CorvaneSettingsIconTone, settingsIconColors } from '#shared/ui/cells/corvane-settings-icon.tsx';
import { CorvaneSettingsRow } from '#shared/ui/cells/corvane-settings-row.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneStatusBadge } from '#shared/ui/status/corvane-status-badge.tsx';
import { CorvaneStatusText } from '#shared/ui/status/corvane-status-text.tsx';
import { type CorvaneStatusTone, corvaneStatusToneColors } from '#shared/ui/status/status-tone.ts';
import { CorvaneCollapse } from '#shared/ui/surfaces/corvane-collapse.tsx';
import {
  CorvaneDashedDivider,
  CorvaneDivider,
  CorvaneInsetDivider,
} from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSectionAction, CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { type KitSection, Sample } from './kit-page.tsx';

const tap = () => {};
const tones = Object.keys(corvaneStatusToneColors) as CorvaneStatusTone[];

export const surfacesSection: KitSection = {
  id: 'surfaces',
  title: '卡片、列表与状态',
  Pieces: () => (
    <>
      <Sample name="CorvaneSurfaceCard with a heading and the three dividers" bare>
        <CorvaneSurfaceCard padding={16}>
          <div style={{ display: 'flex', justifyContent: 'space-between', alignItems: 'center' }}>
            <CorvaneSectionTitle title="附近技师" />
            <CorvaneSectionAction onPressed={tap} />
          </div>
          <CorvaneDivider height={16} />
          <CorvaneInsetDivider indent={24} verticalPadding={8} />
          <CorvaneDashedDivider />
        </CorvaneSurfaceCard>
      </Sample>
      <Sample name="CorvaneCell, CorvaneDisclosureCell" bare>
        <CorvaneSurfaceCard>
          <CorvaneCell
            title="服务时长"
            trailing={<CorvaneCellTrailing value="60 分钟" />}
            showDivider
            dividerIndent={16}
          />
          <CorvaneDisclosureCell title="服务地址" value="上海市静安区南京西路 1266 号恒隆广场" onTap={tap} />
          <CorvaneCell
            leading={<CorvaneIcon icon="location" />}
            title="恒隆广场"
            subtitle="上海市静安区南京西路 1266 号"
            onTap={tap}
          />
        </CorvaneSurfaceCard>
      </Sample>
      <Sample name="CorvaneSettingsGroup in all tones" bare>
        <CorvaneSettingsGroup>
          {(Object.keys(settingsIconColors) as CorvaneSettingsIconTone[]).map((tone) => (
            <CorvaneSettingsRow
              key={tone}
              icon="bell"
              tone={tone}
              title={`通知 ${tone}`}
              value="已开启"
              onTap={tap}
            />
          ))}
          <CorvaneSettingsRow
            icon="location"
            title="位置权限"
            subtitle="定位服务地址、查找附近技师和计算服务距离"
            trailing={<CorvaneStatusBadge text="已允许" tone="success" />}
          />
          <CorvaneSettingsRow iconAsset={emailPicture} title="邮箱" value="未绑定" onTap={tap} />
          <CorvaneSettingsRow iconAsset={infoPicture} iconFilled title="App 版本" value="1.0.0" />
        </CorvaneSettingsGroup>
      </Sample>
      <Sample name="CorvaneStatusBadge">
        {tones.map((tone) => (
          <CorvaneStatusBadge key={tone} text="待支付" tone={tone} />
        ))}
      </Sample>
      <Sample name="CorvaneStatusText">
        {tones.map((tone) => (
          <CorvaneStatusText key={tone} text="待支付" tone={tone} trailing="14:59" />
        ))}
      </Sample>
      <Sample name="CorvaneCollapse" bare>
        <CorvaneSurfaceCard>
          <CorvaneCollapse title="客户扣费明细">出发后取消，扣除订单金额的 20%。</CorvaneCollapse>
        </CorvaneSurfaceCard>
      </Sample>
    </>
  ),
};
