import { CorvaneFulfillmentIcon } from '#features/order-pages/presentation/corvane-fulfillment-icon.tsx';
import CorvaneFulfillmentStyle from '#features/order-pages/presentation/corvane-fulfillment-style.module.css';
import {
  CorvaneWorkbenchImage,
  type WorkbenchArtwork,
} from '#features/workbench/presentation/corvane-workbench-image.tsx';
import { CorvaneWorkbenchIncome } from '#features/workbench/presentation/corvane-workbench-income.tsx';
import CorvaneWorkerDetailStyle from '#features/workers/presentation/corvane-worker-detail-style.module.css';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type KitSection, Sample } from './kit-page.tsx';

const artwork: WorkbenchArtwork[] = [
  'today_orders',
  'today_income',
  'pending_order_list',
  'service_projects',
  'schedule_management',
  'customer_reviews',
  'income_details',
  'location_pin',
  'my_activity',
];

export const workbenchSection: KitSection = {
  id: 'workbench',
  title: '工作台与履约',
  Pieces: () => (
    <>
      <Sample name="CorvaneWorkbenchImage: in a tile, beside a figure">
        {artwork.map((name) => (
          <CorvaneWorkbenchImage key={name} name={name} size={44} />
        ))}
        <CorvaneWorkbenchImage name="today_income" size={20} />
      </Sample>
      <Sample name="CorvaneWorkbenchIncome">
        <CorvaneWorkbenchIncome amountCents={123850} />
      </Sample>
      <Sample name="CorvaneFulfillmentIcon: highlighted, plain">
        <CorvaneFulfillmentIcon name="camera" highlighted />
        <CorvaneFulfillmentIcon name="note" highlighted />
        <CorvaneFulfillmentIcon name="location" size={24} />
      </Sample>
      <Sample name="CorvaneFulfillmentStyle.surface" bare>
        <div
          className={CorvaneFulfillmentStyle.surface}
          style={{ padding: 16, borderRadius: 12, background: 'var(--slot-color)' }}
        >
          服务码
        </div>
      </Sample>
      <Sample name="CorvaneWorkerDetailStyle.card" bare>
        <div className={CorvaneWorkerDetailStyle.card} style={{ padding: 16 }}>
          <CorvaneText variant="sectionTitle">服务项目</CorvaneText>
        </div>
      </Sample>
    </>
  ),
};
