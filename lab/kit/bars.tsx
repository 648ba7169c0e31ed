import { useState } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import {
  CorvaneAppBarSearchEntry,
  CorvaneAppBarSearchField,
} from '#shared/ui/bars/corvane-app-bar-search-field.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvaneFrostedAppBar } from '#shared/ui/bars/corvane-frosted-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneFloatingActionButton } from '#shared/ui/buttons/corvane-floating-action-button.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { CorvaneDisclosureCell } from '#shared/ui/cells/corvane-disclosure-cell.tsx';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

function Bars() {
  const route = useRoute();
  const [text, setText] = useState('肩颈');
  const [outcome, show] = useOutcome();
  return (
    <>
      <Sample name="outcome">{outcome}</Sample>
      <Sample name="CorvaneAppBar" bare>
        <CorvaneAppBar title="我的动态" />
        <br />
        <CorvaneAppBar
          title="名称很长的页面标题会在两侧按钮之间省略"
          leading={<CorvaneIconButton icon="back" size="large" semanticLabel="返回" onPressed={() => {}} />}
          actions={<CorvaneButton type="text" label="完成" onPressed={() => {}} />}
        />
      </Sample>
      <Sample name="search field in an app bar, on its own, as an entry" bare>
        <CorvaneAppBar
          titleAlignment="start"
          title={
            <CorvaneAppBarSearchField
              hintText="搜索服务或技师"
              value={text}
              onChanged={(next) => {
                setText(next);
                show(next);
              }}
              onClear={() => setText('')}
              width="100%"
            />
          }
        />
        <br />
        <CorvaneAppBarSearchEntry hintText="搜索订单" onTap={() => show('打开搜索页')} />
      </Sample>
      <Sample name="CorvanePage with all its bars">
        <CorvaneButton label="打开页面" onPressed={() => void route.push(<Page />)} />
        <CorvaneButton
          type="outlined"
          label="打开磨砂页面"
          onPressed={() => void route.push(<FrostedPage />)}
        />
      </Sample>
    </>
  );
}

const rows = Array.from({ length: 20 }, (_, row) => (
  // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change
  <CorvaneDisclosureCell key={row} title={`第 ${row + 1} 行`} onTap={() => {}} />
));

function Page() {
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="预约服务" />}
      bottomBar={<CorvaneBottomButton label="提交订单" onPressed={() => {}} />}
      floating={<CorvaneFloatingActionButton semanticLabel="发布动态" onPressed={() => {}} />}
    >
      {rows}
    </CorvanePage>
  );
}

function FrostedPage() {
  return (
    <CorvanePage appBar={<CorvaneFrostedAppBar title="发现" />}>
      <div style={{ height: 52 }} />
      {rows}
    </CorvanePage>
  );
}

export const barsSection: KitSection = { id: 'bars', title: '页面与导航栏', Pieces: Bars };
