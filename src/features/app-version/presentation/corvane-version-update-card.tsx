import header from '#assets/images/app_update_header.svg';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { CorvaneRawDialog } from '#shared/ui/dialogs/corvane-raw-dialog.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import styles from './corvane-version-update-card.module.css';

interface CorvaneVersionUpdateCardProps {
  versionName: string;
  /** One note a line. */
  releaseNotes: string;
  /** The store is about to open. */
  opening: boolean;
  onUpdate: () => void;
  /** Without it the update is required. */
  onLater?: (() => void) | undefined;
  error?: string | undefined;
}

/** Shows what is new in a version, and opens the store. */
export function CorvaneVersionUpdateCard({
  versionName,
  releaseNotes,
  opening,
  onUpdate,
  onLater,
  error,
}: CorvaneVersionUpdateCardProps) {
  return (
    <CorvaneRawDialog className={styles.card} testId="appVersionUpdate">
      <div className={styles.scrolled}>
        <UpdateHeader versionName={versionName} />
        <div id={useRoute().textId} className={styles.notes}>
          <h3 className={styles.notesTitle}>本次更新：</h3>
          <ul>
            {notesIn(releaseNotes).map((note, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: they never change, and may repeat themselves
              <li key={index} className={styles.note}>
                <span className={styles.mark}>
                  <CorvaneIcon icon="check" size={16} />
                </span>
                {note}
              </li>
            ))}
          </ul>
          {!onLater && <p className={styles.required}>需要更新后继续使用</p>}
        </div>
      </div>
      <div className={styles.footer}>
        <p role="alert" className={styles.error}>
          {error}
        </p>
        <CorvaneButton
          label="立即升级"
          size="large"
          expand
          loading={opening}
          onPressed={onUpdate}
          className={styles.update}
          testId="appVersionUpdateNow"
        />
        {onLater && (
          <CorvaneButton
            type="text"
            label="稍后再说"
            foregroundColor="#777777"
            onPressed={onLater}
            testId="appVersionUpdateLater"
          />
        )}
      </div>
      {onLater && (
        <CorvaneIconButton
          icon="close"
          iconSize={16}
          size="compact"
          semanticLabel="关闭"
          color="onSurfaceVariant"
          onPressed={onLater}
          className={styles.close}
        />
      )}
    </CorvaneRawDialog>
  );
}

function UpdateHeader({ versionName }: { versionName: string }) {
  return (
    <div className={styles.header}>
      <img src={header} alt="" className={styles.picture} />
      <div className={styles.heading}>
        <h2 id={useRoute().titleId} className={styles.title}>
          发现新版本
        </h2>
        <span className={styles.version}>v{versionName}</span>
      </div>
    </div>
  );
}

const notesIn = (releaseNotes: string) =>
  releaseNotes
    .split(/[\r\n]+/)
    .map((note) => note.trim())
    .filter((note) => note !== '');
