import type {
  WorkerCertificationDocumentModel,
  WorkerCertificationDocumentTypeModel,
} from '#api/worker-onboarding-models.ts';
import type { WorkerProfileData } from '#features/profile/domain/worker-profile-data.ts';
import { mustCorrect } from './correction.ts';

/** Which papers the platform asks for, and which of them are there. */
export interface WorkerCertificationRequirements {
  readonly requiredTypes: readonly WorkerCertificationDocumentTypeModel[];
  readonly optionalTypes: readonly WorkerCertificationDocumentTypeModel[];
  /** By the code of their type; the newest one of each. */
  readonly documentsByType: ReadonlyMap<string, WorkerCertificationDocumentModel>;
  /** Those that can be looked at, in the order of their types. */
  readonly uploadedDocuments: readonly { readonly code: string; readonly documentId: string }[];
  readonly missingRequiredNames: readonly string[];
  /** At least one is required, and none is missing. */
  readonly complete: boolean;
  /** What a reviewer says about the papers, if they are to be corrected. */
  readonly correctionNote: string | undefined;
  /** The platform has approved the papers and doesn't ask for others. */
  readonly isReadOnly: boolean;
}

export function workerCertificationRequirements(
  data: WorkerProfileData | undefined,
): WorkerCertificationRequirements {
  const { documentTypes = [], documents = [] } = data?.onboarding.certification ?? {};
  const documentsByType = new Map(
    documents.flatMap((document) => (document.documentType ? [[document.documentType, document]] : [])),
  );
  const requiredTypes = documentTypes.filter(({ isRequired }) => isRequired);
  const missingRequiredNames = requiredTypes
    .filter(({ code }) => !documentsByType.has(code))
    .map(({ code, name }) => name || code);

  const { stage, correctionTarget, rejectionReason } = data?.profile ?? {};
  const isApproved = stage === 'approved';
  const canCorrect = isApproved || stage === 'needsChanges';
  const isToBeCorrected = canCorrect && mustCorrect(correctionTarget, 'certification');
  return {
    requiredTypes,
    optionalTypes: documentTypes.filter(({ isRequired }) => !isRequired),
    documentsByType,
    uploadedDocuments: documentTypes.flatMap(({ code }) => {
      const documentId = documentsByType.get(code)?.id;
      return documentId === undefined ? [] : [{ code, documentId }];
    }),
    missingRequiredNames,
    complete: requiredTypes.length > 0 && missingRequiredNames.length === 0,
    correctionNote: isToBeCorrected ? rejectionReason?.trim() : undefined,
    isReadOnly: isApproved && !isToBeCorrected,
  };
}
