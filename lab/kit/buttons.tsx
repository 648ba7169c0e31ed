import {
  CorvaneButton,
  type CorvaneButtonSize,
  type CorvaneButtonType,
} from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCompactActionChip } from '#shared/ui/buttons/corvane-compact-action-chip.tsx';
import { CorvaneFloatingActionButton } from '#shared/ui/buttons/corvane-floating-action-button.tsx';
import { CorvaneFrostedButton } from '#shared/ui/buttons/corvane-frosted-button.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { CorvaneInlineActionButton } from '#shared/ui/buttons/corvane-inline-action-button.tsx';
import { CorvaneSheetCloseButton } from '#shared/ui/buttons/corvane-sheet-close-button.tsx';
import { CorvaneTextLink } from '#shared/ui/buttons/corvane-text-link.tsx';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

const types: CorvaneButtonType[] = ['filled', 'tonal', 'outlined', 'text'];
const sizes: CorvaneButtonSize[] = ['large', 'default', 'medium', 'small', 'compact'];

function Buttons() {
  const [outcome, show] = useOutcome();
  const press = () => show('按下了');
  return (
    <>
      <Sample name="outcome">{outcome}</Sample>
      {types.map((type) => (
        <Sample
          key={type}
          name={`${type}: enabled, disabled, loading, with an icon, loading with it, destructive`}
        >
          <CorvaneButton type={type} label="立即预约" onPressed={press} />
          <CorvaneButton type={type} label="立即预约" />
          <CorvaneButton type={type} label="立即预约" loading onPressed={press} />
          <CorvaneButton type={type} label="重新加载" icon="refresh" onPressed={press} />
          <CorvaneButton type={type} label="重新加载" icon="refresh" loading onPressed={press} />
          <CorvaneButton type={type} label="删除" destructive onPressed={press} />
        </Sample>
      ))}
      <Sample name="sizes">
        {sizes.map((size) => (
          <CorvaneButton key={size} size={size} label="确认" icon="check" onPressed={press} />
        ))}
      </Sample>
      <Sample name="icon at the end, colours of its own, expand">
        <CorvaneButton
          type="tonal"
          label="去认证"
          icon="arrowRight"
          iconAlignment="end"
          iconGap={6}
          onPressed={press}
        />
        <CorvaneButton
          label="已关注"
          backgroundColor="inverseSurface"
          foregroundColor="surface"
          onPressed={press}
        />
        <CorvaneButton size="large" expand label="同意并登录" onPressed={press} />
        <CorvaneButton size="large" expand label="名称太长、一行放不下的按钮会换到第二行" onPressed={press} />
      </Sample>
      <Sample name="CorvaneIconButton">
        {sizes.map((size) => (
          <CorvaneIconButton
            key={size}
            size={size}
            icon="search"
            tinted
            semanticLabel="搜索"
            onPressed={press}
          />
        ))}
        <CorvaneIconButton icon="more" semanticLabel="更多" onPressed={press} />
        <CorvaneIconButton icon="more" semanticLabel="更多" />
        <CorvaneSheetCloseButton onPressed={press} />
      </Sample>
      <Sample name="CorvaneFloatingActionButton, CorvaneFrostedButton">
        <CorvaneFloatingActionButton semanticLabel="发布动态" onPressed={press} />
        <CorvaneFloatingActionButton semanticLabel="发布动态" loading onPressed={press} />
        <CorvaneFrostedButton onPressed={press} />
      </Sample>
      <Sample name="CorvaneInlineActionButton">
        <CorvaneInlineActionButton label="接单" onPressed={press} />
        <CorvaneInlineActionButton label="付款" outlined onPressed={press} />
        <CorvaneInlineActionButton label="取消" outlined destructive onPressed={press} />
        <CorvaneInlineActionButton label="删除" destructive onPressed={press} />
        <CorvaneInlineActionButton label="已接单" />
        <CorvaneInlineActionButton label="联系技师" outlined />
      </Sample>
      <Sample name="CorvaneTextLink within a sentence" bare>
        请阅读
        <CorvaneTextLink label="《用户协议》" onPressed={press} />和
        <CorvaneTextLink label="《隐私政策》" onPressed={press} />
        ，了解信息处理规则和您的权利。
      </Sample>
      <Sample name="CorvaneCompactActionChip">
        <CorvaneCompactActionChip label="肩颈" onPressed={press} />
        <CorvaneCompactActionChip label="全身放松" onPressed={press} onDeleted={() => show('删除了')} />
        <CorvaneCompactActionChip label="不可选" />
      </Sample>
    </>
  );
}

export const buttonsSection: KitSection = { id: 'buttons', title: '按钮', Pieces: Buttons };
