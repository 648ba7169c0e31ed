/*
 * Shows a technician the record of a customer who couldn't be reached: a heading with a status
 * badge, the outcome in money, and the dated steps. It holds no state; everything is worked out on
 * each render from the one incident passed in. The status picks the wording from a table and
 * decides whether a fee breakdown appears at all, while the timestamps decide which steps are
 * listed. The waiting time, the number of proofs and the optional notes are read straight from the
 * incident.
 */
import type { WorkerUnreachableFeePlanModel } from '#api/after-sale-amounts-models.ts';
import type { OrderServiceIncidentModel } from '#api/order-service-incident-models.ts';
import { FeeRow, WorkerFeePlanAmounts } from '#features/after-sales/views.ts';
import { incidentMoney, unreachableFeePlan } from '#features/orders/domain/incident-money.ts';
import {
  serviceIncidentIsApproved,
  serviceIncidentStatusLabel,
  serviceIncidentStatusTone,
} from '#features/orders/domain/service-incident-status.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { dateTimeText } from '#shared/format/dates.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneOrderDetailGroup, CorvaneOrderDetailRow } from '#shared/ui/orders/corvane-order-detail.tsx';
import { CorvaneStatusText } from '#shared/ui/status/corvane-status-text.tsx';
import { CorvaneInsetDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './worker-customer-unreachable-record.module.css';

/** What became of a customer who couldn't be reached, and of the money. */
export function WorkerCustomerUnreachableRecord({ incident }: { incident: OrderServiceIncidentModel }) {
  const { status, policy, evidence, description, adminNote } = incident;
  // A status without an entry in the table gets the neutral wording of otherStage, so an
  // unfamiliar status still gives a complete heading.
  const { headline, text } = stages[status] ?? otherStage;
  return (
    <>
      <CorvaneSurfaceCard padding={16} className={styles.header} testId="workerCustomerUnreachableRecord">
        <div className={styles.headline}>
          <CorvaneText as="h2" variant="pageTitle">
            {headline}
          </CorvaneText>
          <CorvaneStatusText
            text={serviceIncidentStatusLabel(status)}
            tone={serviceIncidentStatusTone(status)}
          />
        </div>
        <CorvaneText as="p" variant="body">
          {text}
        </CorvaneText>
      </CorvaneSurfaceCard>
      <CorvaneOrderDetailGroup title="处理结果">
        <IncidentResult incident={incident} />
      </CorvaneOrderDetailGroup>
      <CorvaneOrderDetailGroup title="处理记录">
        <ol className={styles.timeline}>
          {stepsOf(incident).map(({ label, time }) => (
            <li key={label}>
              <CorvaneText variant="body">{label}</CorvaneText>
              <CorvaneText variant="secondary">{time}</CorvaneText>
            </li>
          ))}
        </ol>
        <CorvaneInsetDivider verticalPadding={4} />
        <CorvaneOrderDetailRow label="现场等待" value={`${policy.customerUnreachableWaitMinutes} 分钟`} />
        <CorvaneOrderDetailRow label="提交凭证" value={`${evidence.length} 张`} />
        {description && <CorvaneOrderDetailRow label="情况说明" value={description} />}
        {adminNote && <CorvaneOrderDetailRow label="平台说明" value={adminNote} />}
      </CorvaneOrderDetailGroup>
    </>
  );
}

function IncidentResult({ incident }: { incident: OrderServiceIncidentModel }) {
  const { status, settlement, refund } = incident;
  // Tested before the fee plan is looked up, so a cancelled or rejected incident shows this one
  // sentence even if it carries a plan, a settlement or a refund.
  if (['CANCELLED', 'REJECTED'].includes(status)) {
    return <CorvaneText variant="body">本次未产生空单费</CorvaneText>;
  }
  const plan: WorkerUnreachableFeePlanModel | undefined = unreachableFeePlan(incident);
  // A settlement or refund that exists counts as approval whatever the status says: a FAILED
  // incident with a refund is passed on as approved even if serviceIncidentIsApproved answers
  // false. The money rows are keyed by their label, so incidentMoney has to give each row a
  // different one.
  return (
    <WorkerFeePlanAmounts
      plan={plan}
      approved={serviceIncidentIsApproved(status) || settlement !== undefined || refund !== undefined}
      showCustomerDeduction
      extraDetails={incidentMoney(incident).map(({ label, cents }) => (
        <FeeRow key={label} label={label} value={yuanText(cents)} />
      ))}
    />
  );
}

interface Stage {
  readonly headline: string;
  readonly text: string;
}

/**
 * The keys are the raw status values of the incident. These headings are separate from the badge
 * beside them, which takes its words from serviceIncidentStatusLabel, so a new status needs
 * wording in both places.
 */
const stages = lookupTable<Stage>({
  SUBMITTED: { headline: '记录已提交', text: '联系记录、现场凭证和等待信息已提交，平台正在审核。' },
  APPROVED_REFUNDING: { headline: '平台已确认失联', text: '客户扣费已核定，剩余款项正在退回。' },
  APPROVED_SETTLING: { headline: '正在处理空单费', text: '扣费方案已核定，正在处理空单费。' },
  RESOLVED: { headline: '本次处理已完成', text: '相关资金处理已完成，可查看空单费与客户扣费明细。' },
  CANCELLED: { headline: '客户已恢复联系', text: '本次失联处理已撤销，订单可继续按原流程履约。' },
  REJECTED: { headline: '本次申请未通过', text: '平台未通过本次失联申请，请查看平台说明。' },
  FAILED: { headline: '资金处理异常', text: '资金处理暂未完成，平台会继续跟进。' },
});
const otherStage: Stage = { headline: '客户失联处理中', text: '平台正在处理本次客户失联情况。' };

function stepsOf({ startedAt, submittedAt, reviewedAt, resolvedAt }: OrderServiceIncidentModel) {
  // The rows keep this written order and aren't sorted by time. The labels also serve as React
  // keys in the list, so they must stay distinct.
  const steps: readonly (readonly [string, Date | undefined])[] = [
    ['开始现场等待', startedAt],
    ['提交平台审核', submittedAt],
    ['平台完成审核', reviewedAt],
    ['资金处理完成', resolvedAt],
  ];
  // A step without a time is dropped instead of shown empty: with startedAt and submittedAt set
  // and the other two undefined, the list has two rows. shortTimeText cuts off the first five
  // characters, so it relies on dateTimeText beginning with a four-digit year and a separator.
  return steps.flatMap(([label, time]) => (time ? [{ label, time: shortTimeText(time) }] : []));
}

/** `03/07 09:05` */
const shortTimeText = (time: Date) => dateTimeText(time).slice(5).replace('-', '/');
