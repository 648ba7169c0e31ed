/*
 * Opens a sheet with a technician's personal details and the documents published for them. The
 * details come from the worker handed in, while the documents come from the account homepage
 * provider, so only that part has to wait, fail or retry. Opening, pulling to refresh and the
 * retry button all address that provider by the same account id. Each picture of a document then
 * keeps track of its own loading.
 */
import { type ReactNode, useState } from 'react';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { errorText } from '#core/errors/error-text.ts';
import { accountHomepageProvider } from '#features/content/providers.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { type Providers, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneImageViewer } from '#shared/ui/gallery/corvane-image-viewer.tsx';
import { ImageView } from '#shared/ui/images/image-view.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvanePickerSheetHeader } from '#shared/ui/pickers/corvane-picker-sheet.tsx';
import { CorvaneBottomSheet } from '#shared/ui/sheets/corvane-bottom-sheet.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { genderTexts } from '../domain/gender-texts.ts';
import styles from './worker-qualifications-sheet.module.css';

/** Opens what is known of a technician and their papers, as the backend has them now. */
export function openQualifications(navigator: Navigator, providers: Providers, worker: CustomerWorkerModel) {
  // Comes before the push, so the homepage is already marked as out of date when the sheet first
  // reads it. The other way round, the sheet could start out on an older copy.
  providers.invalidate(accountHomepageProvider(worker.accountId));
  return navigator.push(<WorkerQualificationsSheet worker={worker} />, {
    kind: 'sheet',
    name: 'workerQualifications',
  });
}

/**
 * Summary and the introduction are drawn from the worker prop, so a pull to refresh renews the
 * homepage behind Qualifications and leaves those two as they were.
 */
function WorkerQualificationsSheet({ worker }: { worker: CustomerWorkerModel }) {
  const providers = useProviders();
  return (
    <CorvaneBottomSheet height={0.8} heights={{ min: 0.45, max: 0.95 }} className={styles.sheet}>
      <CorvanePickerSheetHeader title="技师简介" />
      <div className={styles.content}>
        <CorvaneRefresh onRefresh={() => providers.refresh(accountHomepageProvider(worker.accountId))}>
          <Summary worker={worker} />
          <Section title="个人简介">
            <CorvaneText as="p">{worker.introduction?.trim() || '暂未填写个人简介'}</CorvaneText>
          </Section>
          <Qualifications accountId={worker.accountId} />
        </CorvaneRefresh>
      </div>
    </CorvaneBottomSheet>
  );
}

function Summary({ worker }: { worker: CustomerWorkerModel }) {
  const { displayName, yearsExperience, heightCm, weightKg } = worker;
  const gender = genderTexts[worker.gender ?? ''];
  // Each unknown measure leaves a value that isn't a string, and the filter drops it, so no empty
  // label is drawn. Whole weights get one decimal and others stay as they are: 60 becomes 60.0kg,
  // 60.25 stays 60.25kg. If nothing is left, the paragraph below is left out too.
  const facts = [
    gender && `性别：${gender}`,
    heightCm !== undefined && `身高：${heightCm}cm`,
    weightKg !== undefined && `体重：${Number.isInteger(weightKg) ? weightKg.toFixed(1) : weightKg}kg`,
  ].filter((fact) => typeof fact === 'string');
  return (
    <section className={styles.summary}>
      <h3>
        {displayName}
        {yearsExperience !== undefined && (
          <span className={styles.experience}>{`${yearsExperience}年经验`}</span>
        )}
      </h3>
      {facts.length > 0 && (
        <p className={styles.facts}>
          {facts.map((fact) => (
            <span key={fact}>{fact}</span>
          ))}
        </p>
      )}
    </section>
  );
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.section}>
    <h3>{title}</h3>
    {children}
  </section>
);

function Qualifications({ accountId }: { accountId: string }) {
  const providers = useProviders();
  const { value, error, hasError, loading } = useValue(accountHomepageProvider(accountId));
  // The value is asked for before the error, so papers that are already known stay on screen even
  // if a later reload fails. The error and its retry button show only when there is nothing else
  // to show, and the spinner only when there is no error either. During a retry the button itself
  // shows the loading, as long as the error is still held.
  if (!value) {
    return hasError ? (
      <div className={styles.state}>
        {errorText(error)}
        <CorvaneButton
          type="outlined"
          label="重新加载资质"
          loading={loading}
          onPressed={() => providers.invalidate(accountHomepageProvider(accountId))}
        />
      </div>
    ) : (
      <div className={styles.state}>
        <CorvaneCircularProgress strokeWidth={3} />
      </div>
    );
  }
  // A homepage that loaded without a disclosure is an answer, not a failure, so it gets the empty
  // state and no retry. Past this point the licence section is always drawn, its picture only with
  // an address, and the certificates only if there is at least one.
  const papers = value.qualificationDisclosure;
  if (!papers) return <CorvaneEmpty type="files" title="暂无公示资质" />;
  return (
    <>
      <Section title="营业执照信息">
        <dl className={styles.fields}>
          {papers.businessLicenseFields.map(({ label, value }) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
        {papers.businessLicenseImageUrl && (
          <Paper url={papers.businessLicenseImageUrl} caption="营业执照图片" />
        )}
      </Section>
      {papers.professionalCertificateImageUrls.length > 0 && (
        <Section title="资质证书">
          {papers.professionalCertificateImageUrls.map((url) => (
            <Paper key={url} url={url} caption="资质证书" />
          ))}
        </Section>
      )}
      <p className={styles.notice}>
        以上证照信息由平台核对技师提交的资料后公示，具体以证照及发证机构登记信息为准。如发现信息有误，可通过“我的—建议反馈”联系我们。
      </p>
    </>
  );
}

/** A picture of a document. A tap shows it large, or loads it again if it didn't come. */
function Paper({ url, caption }: { url: string; caption: string }) {
  const route = useRoute();
  // Attempt and phase are kept together so that a retry changes both in one step. The cast widens
  // the phase to all three words; otherwise it would be a plain string.
  const [load, setLoad] = useState({ attempt: 0, phase: 'loading' as 'loading' | 'shown' | 'failed' });
  // This branch draws no ImageView, so the failed one is gone by the time of the tap. The retry
  // counts attempt from 0 to 1 and goes back to loading, which mounts a new ImageView under a new
  // key and asks for the same address again.
  if (load.phase === 'failed') {
    return (
      <div className={styles.paper}>
        <CorvaneButton
          type="outlined"
          label="图片加载失败，点击重试"
          onPressed={() => setLoad({ attempt: load.attempt + 1, phase: 'loading' })}
        />
      </div>
    );
  }
  // ImageView has to be mounted while the spinner shows, since its two callbacks are what end the
  // loading phase. The gallery gets a list of just this one picture, so there is no swiping on to
  // the other certificates.
  return (
    <CorvanePressable
      className={styles.paper}
      semanticLabel={`${caption}，点击放大`}
      onPressed={() => void CorvaneImageViewer.showGallery(route, [url])}
    >
      {load.phase === 'loading' && <CorvaneCircularProgress strokeWidth={3} className={styles.spinner} />}
      <ImageView
        key={load.attempt}
        source={url}
        fit="contain"
        className={styles.picture}
        onLoaded={() => setLoad({ ...load, phase: 'shown' })}
        onFailed={() => setLoad({ ...load, phase: 'failed' })}
      />
    </CorvanePressable>
  );
}
