import {
  anyAsText,
  boolean,
  lenient,
  listOfFitting,
  type ModelOf,
  oneOf,
  optional,
  record,
  text,
  trueOnlyWhenTrue,
  withDefault,
} from './json/index.ts';

/** These answers have no firm shape: whatever isn't as expected counts as missing. */
const shownText = optional(anyAsText);

/** A document that the platform asks technicians for. */
export const WorkerCertificationDocumentTypeModel = record({
  code: lenient(text, ''),
  name: lenient(text, ''),
  isRequired: trueOnlyWhenTrue,
  uploadInstructions: lenient(text),
  /** `CAMERA_ONLY`; any other allows the gallery too. */
  uploadSource: lenient(text),
});
export type WorkerCertificationDocumentTypeModel = ModelOf<typeof WorkerCertificationDocumentTypeModel>;

/** A document that the technician has uploaded. */
export const WorkerCertificationDocumentModel = record({
  id: lenient(text),
  /** The code of its type. */
  documentType: lenient(text),
});
export type WorkerCertificationDocumentModel = ModelOf<typeof WorkerCertificationDocumentModel>;

export const WorkerCertificationModel = record({
  documentTypes: lenient(listOfFitting(WorkerCertificationDocumentTypeModel), []),
  documents: lenient(listOfFitting(WorkerCertificationDocumentModel), []),
});
export type WorkerCertificationModel = ModelOf<typeof WorkerCertificationModel>;

/** Where the technician's money goes, and how far the account has come with WeChat. */
export const WorkerReceivingAccountModel = record({
  detailsReadyForReview: trueOnlyWhenTrue,
  /** `READY`, `FAILED` and others. */
  overallStatus: lenient(text),
  accountOpenStatus: lenient(text),
  merchantReportStatus: lenient(text),
  configBindingStatus: lenient(text),
  wechatConfirmationStatus: lenient(text),
  /** `AUTHORIZED` once the technician has confirmed. */
  wechatConfirmationResult: lenient(text),
  externalSubMerchantNo: shownText,
  lastErrorMessage: shownText,
});
export type WorkerReceivingAccountModel = ModelOf<typeof WorkerReceivingAccountModel>;

/** The application for a merchant's confirmation with WeChat. */
export const WorkerWechatConfirmationModel = record({
  merchantConfirmNo: shownText,
  merchantConfirmStatus: shownText,
  nextAction: shownText,
  /** A picture in base64. */
  qrCode: shownText,
});
export type WorkerWechatConfirmationModel = ModelOf<typeof WorkerWechatConfirmationModel>;

export const WorkerAlipayConfirmationModel = record({
  /** The address of a picture. */
  qrCode: shownText,
  applicationCreated: trueOnlyWhenTrue,
  authorized: trueOnlyWhenTrue,
  canApply: trueOnlyWhenTrue,
  errorMessage: shownText,
});
export type WorkerAlipayConfirmationModel = ModelOf<typeof WorkerAlipayConfirmationModel>;

export const WorkerAlipayReceivingModel = record({
  enabled: trueOnlyWhenTrue,
  reportStatus: lenient(text),
  confirmation: lenient(WorkerAlipayConfirmationModel, WorkerAlipayConfirmationModel.fromJson({})),
});
export type WorkerAlipayReceivingModel = ModelOf<typeof WorkerAlipayReceivingModel>;

/** The video in which the technician reads the safety statement aloud. */
export const WorkerCommitmentVideoModel = record({
  /** `NOT_SUBMITTED`, `PENDING_REVIEW`, `APPROVED`, `REJECTED`. */
  status: shownText,
  statement: shownText,
  rejectionReason: shownText,
});
export type WorkerCommitmentVideoModel = ModelOf<typeof WorkerCommitmentVideoModel>;

/** Everything between a technician's application and their first order. */
export const WorkerOnboardingModel = record({
  certification: lenient(WorkerCertificationModel, WorkerCertificationModel.fromJson({})),
  receivingAccount: lenient(WorkerReceivingAccountModel, WorkerReceivingAccountModel.fromJson({})),
  wechatConfirmation: lenient(WorkerWechatConfirmationModel, {}),
  /** Absent from the answers of some steps, which leave it as it was. */
  alipayReceiving: lenient(WorkerAlipayReceivingModel),
  commitmentVideo: lenient(WorkerCommitmentVideoModel, {}),
  /** Through which of them the technician must be able to receive money. */
  receivingRequirement: lenient(
    oneOf({ WECHAT: 'WECHAT', ALIPAY: 'ALIPAY', ANY: 'ANY', BOTH: 'BOTH' }),
    'BOTH',
  ),
  /** The backend's own word on that. */
  receivingChannelsReady: lenient(boolean),
});
export type WorkerOnboardingModel = ModelOf<typeof WorkerOnboardingModel>;

const WorkerReceivingAccountDetails = record({
  customerName: shownText,
  certificateNo: shownText,
  cardNo: shownText,
  email: shownText,
  corporateName: shownText,
  corporateCertId: shownText,
  industryId: shownText,
  bankName: shownText,
  depositBankName: shownText,
  legalIdValidFrom: shownText,
  legalIdValidTo: shownText,
  registeredAddress: shownText,
  legalIdAddress: shownText,
  licenseValidFrom: shownText,
  licenseValidTo: shownText,
  address: shownText,
  contactMobile: lenient(text),
  corporateMobile: lenient(text),
  servicePhone: lenient(text),
  selfEmployed: trueOnlyWhenTrue,
  provinceCode: lenient(text),
  provinceName: lenient(text),
  cityCode: lenient(text),
  cityName: lenient(text),
  districtCode: lenient(text),
  districtName: lenient(text),
  /** Names, not codes. */
  depositBankProvince: optional(text),
  depositBankCity: optional(text),
});

/** What the technician has filled in about their receiving account. Open ends of validity are `forever`. */
export const WorkerReceivingDetailsModel = record({
  /** `PERSONAL` or `ENTERPRISE`. */
  subjectType: lenient(text),
  details: withDefault(WorkerReceivingAccountDetails, WorkerReceivingAccountDetails.fromJson({})),
});
export type WorkerReceivingDetailsModel = ModelOf<typeof WorkerReceivingDetailsModel>;
