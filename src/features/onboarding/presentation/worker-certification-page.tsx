/*
 * Lets the technician add, view and remove the papers of the application, then go on to the
 * receiving form. The loaded profile is reduced to requirements: which types to show, which
 * documents exist for them and whether the set is complete. Every type becomes a card that can
 * start an upload, a removal or a preview. While a profile change is under way, uploads, removals
 * and the next step are held back.
 */
import type { WorkerCertificationDocumentTypeModel } from '#api/worker-onboarding-models.ts';
import type { WorkerProfileData } from '#features/profile/domain/worker-profile-data.ts';
import {
  workerCertificationDocumentProvider,
  workerProfileChanges,
  workerProfileProvider,
} from '#features/profile/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { pickImages } from '#shared/presentation/routes.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneImageViewer } from '#shared/ui/gallery/corvane-image-viewer.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { LoadedPage } from '#shared/ui/states/loaded-page.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import {
  deleteCertificationDocument,
  uploadCertificationDocument,
} from '../application/application-changes.ts';
import { workerCertificationRequirements } from '../domain/worker-certification-requirements.ts';
import { openReceivingForm } from '../routes.ts';
import { CertificationDocumentCard } from './certification-document-card.tsx';
import { CorrectionCard } from './corvane-recruitment.tsx';
import styles from './worker-certification-page.module.css';

const title = '证件信息';
const cameraPurpose =
  '用于拍摄身份证、营业执照等入驻证件信息，并在你确认后上传供平台审核。拒绝后无法使用拍照上传。';

type PaperType = WorkerCertificationDocumentTypeModel;

/** The second step of the application: photos of the papers that the platform asks for. */
export const WorkerCertificationPage = () => (
  <LoadedPage title={title} from={workerProfileProvider} failure="证件信息加载失败">
    {(data) => <Papers data={data} />}
  </LoadedPage>
);

function Papers({ data }: { data: WorkerProfileData }) {
  const providers = useProviders();
  const route = useRoute();
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  // `requirements` gathers the remaining results, from which the next line takes the three that
  // concern the page as a whole.
  const { requiredTypes, optionalTypes, documentsByType, uploadedDocuments, ...requirements } =
    workerCertificationRequirements(data);
  const { complete, correctionNote, isReadOnly } = requirements;

  const takePhoto = async ({ uploadSource }: PaperType) => {
    // A type marked CAMERA_ONLY goes straight to the camera, so the album is never offered for it.
    // Any other value lets the person choose.
    const source = uploadSource === 'CAMERA_ONLY' ? 'camera' : await chooseSource();
    // No source chosen means no photo, and the upload then ends without a message.
    if (!source) return undefined;
    const limits = { cameraPurpose, maximumSide: 1600, quality: 78 };
    // Only the first picture is used. An empty pick leaves `photo` undefined, which `upload`
    // treats as a change of mind.
    const [photo] = await pickImages(providers, route, source, limits);
    return photo;
  };
  const chooseSource = () =>
    showCorvaneCupertinoActionSheet<'album' | 'camera'>(
      route,
      [
        { value: 'album', label: '从相册选择' },
        { value: 'camera', label: '拍照' },
      ],
      { title: '选择上传方式' },
    );

  const upload = useAction(async (type: PaperType) => {
    // Picking has a failure handler of its own, so a camera or album that won't open isn't
    // reported as a failed upload. No photo comes out of it, and the next line stops before
    // anything is sent.
    const photo = await takePhoto(type).catch(failureToast('无法打开相机或相册，请稍后重试'));
    if (!photo) return;
    await uploadCertificationDocument(providers, { typeCode: type.code, path: photo.path });
    return { success: '材料已上传' };
  }, failureToast('上传失败'));
  const remove = useAction(async (documentId: string, name: string) => {
    const action = { value: true, label: '移除材料', destructive: true };
    // The sheet has a single action, whose value is true. Closing it without a tap yields nothing
    // truthy, so the paper stays.
    const isSure = await showCorvaneCupertinoActionSheet(route, [action], { title: `移除${name}？` });
    if (!isSure) return;
    await deleteCertificationDocument(providers, documentId);
    return { success: '材料已移除' };
  }, failureToast('移除失败'));
  // The button calls this only when the papers are complete and no profile change is running. A
  // read-only application has no button at all.
  const goOn = () => {
    // The way back leads to the checklist.
    void openReceivingForm(route);
    route.close();
  };
  // The gallery holds all uploaded documents and opens at the one whose type was tapped: with
  // codes A, B and C, a tap on C starts at index 2.
  const preview = (code: string) =>
    CorvaneImageViewer.showMemoryGallery(
      route,
      uploadedDocuments.map(({ documentId }) => async () => {
        // Each entry is a function, so a picture is looked up only when the viewer calls for it.
        // One already held is used as it is, and only a missing one is fetched.
        const picture = workerCertificationDocumentProvider(documentId);
        return providers.read(picture).value ?? providers.refresh(picture);
      }),
      uploadedDocuments.findIndex((document) => document.code === code),
    );

  const cardOf = (type: PaperType) => {
    const { code, name } = type;
    const document = documentsByType.get(code);
    // A document may lack an id. Its card then counts as uploaded but offers neither preview nor
    // removal, since both need the id.
    const documentId = document?.id;
    // `upload.isBusy` belongs to the whole action, which includes choosing the photo, when no
    // profile change has begun yet. Without it a second upload could be started from another card
    // in that time.
    const isOpen = !isBusy && !upload.isBusy && !isReadOnly;
    return (
      <CertificationDocumentCard
        key={code}
        type={type}
        isUploaded={document !== undefined}
        documentId={documentId}
        isEditable={!isReadOnly}
        onPreview={documentId === undefined ? undefined : () => void preview(code)}
        onUpload={isOpen ? () => void upload.run(type) : undefined}
        onDelete={isOpen && documentId !== undefined ? () => void remove.run(documentId, name) : undefined}
      />
    );
  };

  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={title} />}
      className={styles.page}
      bottomBar={
        !isReadOnly && (
          <CorvaneBottomButton
            label="下一步：填写收款银行账号信息"
            onPressed={complete && !isBusy ? goOn : undefined}
          />
        )
      }
    >
      {correctionNote && <CorrectionCard title="材料需要补充" message={correctionNote} />}
      {requiredTypes.map(cardOf)}
      {optionalTypes.length > 0 && (
        <div className={styles.groupHeader}>
          <CorvaneText as="h2" variant="sectionTitle">
            补充材料
          </CorvaneText>
          <CorvaneText as="p" variant="secondary">
            可按实际情况补充上传
          </CorvaneText>
        </div>
      )}
      {optionalTypes.map(cardOf)}
      {requiredTypes.length + optionalTypes.length === 0 && (
        <CorvaneEmpty fullPage type="files" title="暂无证件信息" />
      )}
    </CorvanePage>
  );
}
