/*
 * Draws the card of one document type, with a badge, a thumbnail, a status and the actions that
 * fit. Whether the paper is uploaded and whether it can be edited are separate flags, and together
 * they decide what each part shows. The card keeps no state and starts no upload or deletion
 * itself: it hands presses to the callbacks it was given. Only the thumbnail loads something, and
 * only when there is a document id.
 */
import type { WorkerCertificationDocumentTypeModel } from '#api/worker-onboarding-models.ts';
import { workerCertificationDocumentProvider } from '#features/profile/providers.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneTag } from '#shared/ui/text/corvane-tag.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './certification-document-card.module.css';

/**
 * Keyed by the code of the document type. A code that isn't listed gets the general document icon,
 * so a new type needs no change here to be shown.
 */
const icons = lookupTable<IconName>({
  ID_CARD_FRONT: 'idCard',
  ID_CARD_BACK: 'idCard',
  HEALTH_CERTIFICATE: 'heart',
  NO_CRIMINAL_RECORD: 'shieldCheck',
  SELFIE: 'person',
});

/**
 * The card doesn't derive isUploaded from documentId: a paper can be there without an id. It then
 * reads as uploaded, but has the icon for a thumbnail and no delete button.
 */
interface CertificationDocumentCardProps {
  type: WorkerCertificationDocumentTypeModel;
  isUploaded: boolean;
  documentId: string | undefined;
  isEditable: boolean;
  /**
   * Undefined leaves the press without a handler. The card doesn't look at isEditable before it
   * passes this or onUpload to the large pressable, so the caller decides whether they apply.
   */
  onPreview: (() => void) | undefined;
  onUpload: (() => void) | undefined;
  onDelete: (() => void) | undefined;
}

/** One paper that the platform asks for: what is there of it, and what can be done. */
export function CertificationDocumentCard(card: CertificationDocumentCardProps) {
  const { type, isUploaded, isEditable } = card;
  // The default lets the instructions be trimmed below; they are shown only until the paper is
  // uploaded, and not if they are blank.
  const { code, name, isRequired, uploadInstructions = '' } = type;
  const icon = icons[code] ?? 'document';
  return (
    <CorvaneSurfaceCard className={styles.card} testId={`certification-${code}`}>
      <header className={styles.header}>
        <CorvaneText as="h3" variant="itemTitle">
          {name}
        </CorvaneText>
        <Badge isUploaded={isUploaded} isEditable={isEditable} isRequired={isRequired} />
      </header>
      <div className={styles.body}>
        <div className={styles.content}>
          <span className={styles.thumbnail}>
            {card.documentId === undefined ? (
              <CorvaneIcon icon={icon} size={28} />
            ) : (
              <PrivateDocumentThumbnail documentId={card.documentId} icon={icon} />
            )}
          </span>
          <Status {...card} />
          <CorvanePressable
            covers
            onPressed={isUploaded ? card.onPreview : card.onUpload}
            semanticLabel={isUploaded ? `预览${name}` : name}
          />
        </div>
        {isEditable && <DocumentAction {...card} />}
      </div>
      {!isUploaded && uploadInstructions.trim() && (
        <CorvaneText as="p" variant="secondary">
          {uploadInstructions}
        </CorvaneText>
      )}
    </CorvaneSurfaceCard>
  );
}

type BadgeProps = Pick<CertificationDocumentCardProps, 'isUploaded' | 'isEditable'> & { isRequired: boolean };

function Badge({ isUploaded, isEditable, isRequired }: BadgeProps) {
  // An uploaded paper that can still be replaced has no badge, because it may not have been
  // approved yet.
  if (isUploaded) return isEditable ? null : <CorvaneTag tone="success" label="已通过" />;
  // The required mark stands out only while something can be done about it; on a card that can't
  // be edited it is neutral.
  const isToBeDone = isRequired && isEditable;
  return <CorvaneTag tone={isToBeDone ? 'primary' : 'neutral'} label={isRequired ? '必填' : '选填'} />;
}

function Status({ type, isUploaded }: CertificationDocumentCardProps) {
  // Any other source, or none, is described as camera or album.
  const source = type.uploadSource === 'CAMERA_ONLY' ? '仅支持拍照' : '拍照或相册上传';
  return (
    <span className={styles.status}>
      <CorvaneText className={styles.statusTitle} color={isUploaded ? 'success' : undefined}>
        {isUploaded ? '已上传' : '待上传'}
      </CorvaneText>
      <CorvaneText variant="secondary">{isUploaded ? '点击预览' : source}</CorvaneText>
    </span>
  );
}

/**
 * Uploading and deleting exclude each other: a paper has to be removed before the camera button
 * comes back.
 */
function DocumentAction({ isUploaded, documentId, onDelete, onUpload }: CertificationDocumentCardProps) {
  if (!isUploaded) {
    return (
      <CorvaneIconButton
        icon="camera"
        size="default"
        semanticLabel="上传材料"
        onPressed={onUpload}
        className={styles.upload}
      />
    );
  }
  // Without an id there is no document to name for removal.
  if (documentId === undefined) return null;
  return (
    <CorvaneIconButton
      icon="delete"
      iconSize={20}
      size="small"
      semanticLabel="移除材料"
      onPressed={onDelete}
    />
  );
}

/** Fetched with the technician's own token: nobody else can see it. */
function PrivateDocumentThumbnail({ documentId, icon }: { documentId: string; icon: IconName }) {
  // Loading, a failure without a value and an empty picture all end in the same icon, so the
  // thumbnail never shows an error of its own. Bytes that can't be displayed fall back to it, too.
  const { value } = useValue(workerCertificationDocumentProvider(documentId));
  const placeholder = <CorvaneIcon icon={icon} size={28} />;
  if (!value?.length) return placeholder;
  return (
    <CorvaneImage image={value} fit="contain" width={96} height={72} radius={12} errorWidget={placeholder} />
  );
}
