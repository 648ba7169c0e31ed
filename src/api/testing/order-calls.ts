import type { CreateCustomerOrderAfterSaleRequest } from '../customer-after-sales-models.ts';
import { CustomerOrdersApi } from '../customer-orders-api.ts';
import { CustomerReviewsApi } from '../customer-reviews-api.ts';
import { CustomerWorkersApi } from '../customer-workers-api.ts';
import { WorkerAfterSalesApi } from '../worker-after-sales-api.ts';
import { WorkerCommercialPolicyApi } from '../worker-commercial-policy-api.ts';
import { WorkerFinanceApi } from '../worker-finance-api.ts';
import { WorkerOrdersApi } from '../worker-orders-api.ts';
import { WorkerProfileApi } from '../worker-profile-api.ts';
import { WorkerReviewsApi } from '../worker-reviews-api.ts';
import { WorkerScheduleApi } from '../worker-schedule-api.ts';
import { WorkerServiceAreaApi } from '../worker-service-area-api.ts';
import { callsOf, type EndpointCalls, token } from './record-requests.ts';

const page = { page: 2, pageSize: 20 };
const place = { latitude: 31, longitude: 121.5 };
const wish = { serviceItemId: 'service-1', addressId: 'address-1', quantity: 2 };
const visit = { date: '2027-01-31', startTime: '09:30' };
const position = {
  ...place,
  accuracyMeters: 12.5,
  locationAcquiredAt: new Date('2027-01-31T09:30:00+08:00'),
};
const interval = { startTime: '09:00', endTime: '24:00' };
const application: CreateCustomerOrderAfterSaleRequest = { reasonCode: 'OTHER', reasonText: ' 没有来 ' };

export const orderCalls: readonly EndpointCalls[] = [
  callsOf(CustomerOrdersApi, {
    summary: (api) => api.summary(token),
    list: (api) => api.list(token, { ...page, hasAfterSale: false }),
    get: (api) => api.get(token, 'order/1'),
    create: (api) =>
      api.create(token, {
        clientRequestId: 'request-1',
        ...wish,
        ...visit,
        workerNo: 'W001',
        travelMode: 'TAXI',
        fareQuoteId: 'quote-1',
      }),
    initiatePayment: (api) => api.initiatePayment(token, 'order-1', 'ALIPAY_NATIVE'),
    queryPayment: (api) => api.queryPayment(token, 'order-1'),
    getPayment: (api) => api.getPayment(token, 'order-1'),
    paymentOptions: (api) => api.paymentOptions(token, 'W001'),
    friendPayInvite: (api) => api.friendPayInvite(token, 'order-1'),
    cancelUnpaid: (api) => api.cancelUnpaid(token, 'order-1'),
    requestRefund: (api) => api.requestRefund(token, 'order-1'),
    listAfterSales: (api) => api.listAfterSales(token, '', page),
    getAfterSale: (api) => api.getAfterSale(token, 'after-sale-1'),
    previewAfterSaleRefund: (api) => api.previewAfterSaleRefund(token, 'order-1', 'OTHER'),
    createAfterSale: (api) => api.createAfterSale(token, 'order-1', application),
    resubmitAfterSale: (api) =>
      api.resubmitAfterSale(token, 'after-sale-1', {
        ...application,
        reasonText: ' ',
        requestedRefundAmountCents: 9900,
      }),
    withdrawAfterSale: (api) => api.withdrawAfterSale(token, 'after-sale-1'),
    respondToWorkerCancellation: (api) => api.respondToWorkerCancellation(token, 'after-sale-1', 'AGREE'),
    requestAfterSalePlatformIntervention: (api) =>
      api.requestAfterSalePlatformIntervention(token, 'after-sale-1'),
    remarkHistory: (api) => api.remarkHistory(token, { remark: '请轻敲门', remove: true }),
  }),
  callsOf(CustomerReviewsApi, {
    listTags: (api) => api.listTags(token),
    get: (api) => api.get(token, 'order-1'),
    create: (api) =>
      api.create(token, 'order-1', {
        rating: 5,
        techniqueRating: 5,
        serviceRating: 4,
        tagCodes: [],
        content: '',
        anonymous: true,
      }),
  }),
  callsOf(CustomerWorkersApi, {
    listNearby: (api) => api.listNearby(token, { ...place, page: 1, sort: 'RATING', minRating: 4 }),
    listAvailable: (api) => api.listAvailable(token, { ...wish, ...visit }),
    get: (api) => api.get(token, 'W001', { addressId: 'address-1' }),
    recordView: (api) => api.recordView(token, 'W001'),
    findFirstAvailableSlot: (api) => api.findFirstAvailableSlot(token, { ...wish, workerNo: 'W001' }),
    listAvailableSlots: (api) => api.listAvailableSlots(token, { ...wish, workerNo: 'W001' }),
    estimateFare: (api) =>
      api.estimateFare(token, {
        ...visit,
        workerNo: 'W001',
        addressId: 'address-1',
        travelMode: 'TRANSIT',
      }),
    estimateDrivingRoutes: (api) => api.estimateDrivingRoutes(token, ['W001', 'W002'], place),
    listFollowing: (api) => api.listFollowing(token, 3, place),
    listViewHistory: (api) => api.listViewHistory(token, 3),
    deleteViewHistory: (api) => api.deleteViewHistory(token, 'W001'),
    clearViewHistory: (api) => api.clearViewHistory(token),
  }),
  callsOf(WorkerReviewsApi, {
    list: (api) => api.list(token, 'withContent', page),
    listCustomerWorker: (api) => api.listCustomerWorker(token, 'W001', 'all', page),
    recordCustomerReviewView: (api) => api.recordCustomerReviewView(token, 'W001', 'review-1'),
    updateCustomerReviewFeedback: (api) =>
      api.updateCustomerReviewFeedback(token, 'W001', 'review-1', undefined),
  }),
  callsOf(WorkerProfileApi, {
    getProfile: (api) => api.getProfile(token),
    getOnboarding: (api) => api.getOnboarding(token),
    saveDraft: (api) => api.saveDraft(token, { displayName: '林安' }),
    submit: (api) => api.submit(token, { displayName: '林安' }),
    getReceivingDetails: (api) => api.getReceivingDetails(token),
    saveReceivingDetails: (api) => api.saveReceivingDetails(token, { cardNo: '6222' }),
    saveReceivingDraft: (api) => api.saveReceivingDraft(token, { cardNo: '6222' }),
    syncWechatConfirmation: (api) => api.syncWechatConfirmation(token, true),
    syncAlipayConfirmation: (api) => api.syncAlipayConfirmation(token),
    uploadCertificationDocument: (api) =>
      api.uploadCertificationDocument(token, 'ID_CARD_FRONT', 'photos/card.jpg'),
    deleteCertificationDocument: (api) => api.deleteCertificationDocument(token, 'document-1'),
    downloadCertificationDocument: (api) => api.downloadCertificationDocument(token, 'document-1'),
    getCommitmentVideo: (api) => api.getCommitmentVideo(token),
    uploadCommitmentVideo: (api) => api.uploadCommitmentVideo(token, 21, 'videos/commitment.mp4'),
    reportCommitmentVideoDiagnostic: (api) =>
      api.reportCommitmentVideoDiagnostic(token, { code: 'CAMERA_INIT_FAILED' }),
    getGallery: (api) => api.getGallery(token),
    uploadGalleryImage: (api) => api.uploadGalleryImage(token, 'photos/me.png'),
    deleteGalleryImage: (api) => api.deleteGalleryImage(token, 'image-1'),
    reorderGallery: (api) => api.reorderGallery(token, ['image-2', 'image-1']),
    downloadGalleryImage: (api) => api.downloadGalleryImage(token, 'image-1'),
    uploadAvatarChange: (api) => api.uploadAvatarChange(token, 'photos/me.jpg'),
    submitPublicProfileChange: (api) => api.submitPublicProfileChange(token, { heightCm: null }),
  }),
  callsOf(WorkerOrdersApi, {
    list: (api) => api.list(token, { ...page, status: 'COMPLETED' }),
    get: (api) => api.get(token, 'order-1'),
    getWorkbenchSummary: (api) => api.getWorkbenchSummary(token),
    reject: (api) => api.reject(token, 'order-1', '时间冲突'),
    transition: (api) => api.transition(token, 'order-1', 'resume-fulfillment', position),
    checkArrivalLocation: (api) => api.checkArrivalLocation(token, 'order-1'),
    confirmArrival: (api) =>
      api.confirmArrival(token, 'order-1', ['photos/door.jpg', 'photos/hall.jpg'], ' '),
    startService: (api) => api.startService(token, 'order-1', { exceptionReason: ' ' }),
    completeService: (api) => api.completeService(token, 'order-1'),
    submitCompletionLocation: (api) =>
      api.submitCompletionLocation(token, 'order-1', { locationUnavailableReason: 'TIMEOUT' }),
    updateLiveLocation: (api) => api.updateLiveLocation(token, 'order-1', position),
    getServiceIncidentForOrder: (api) => api.getServiceIncidentForOrder(token, 'order-1'),
    startCustomerUnreachable: (api) => api.startCustomerUnreachable(token, 'order-1'),
    submitServiceIncident: (api) =>
      api.submitServiceIncident(token, 'incident-1', ['photos/door.jpg'], ' 无人应答 '),
    cancelServiceIncident: (api) => api.cancelServiceIncident(token, 'incident-1'),
    previewServiceDispute: (api) => api.previewServiceDispute(token, 'order-1', 'WORKER'),
    createServiceDispute: (api) => api.createServiceDispute(token, 'order-1', 'CUSTOMER', ' '),
  }),
  callsOf(WorkerAfterSalesApi, {
    list: (api) => api.list(token, { ...page, status: '', keyword: ' LX1 ' }),
    get: (api) => api.get(token, 'after-sale-1'),
    respond: (api) =>
      api.respond(token, 'after-sale-1', {
        decision: 'AGREE',
        statement: ' ',
        filePaths: ['photos/door.jpg'],
      }),
    withdraw: (api) => api.withdraw(token, 'after-sale-1'),
    requestCancellationReview: (api) => api.requestCancellationReview(token, 'after-sale-1'),
    downloadEvidence: (api) => api.downloadEvidence(token, 'after-sale-1', 'picture-1'),
  }),
  callsOf(WorkerFinanceApi, {
    getSummary: (api) => api.getSummary(token),
    estimatedSettlements: (api) => api.estimatedSettlements(token),
    listTransactions: (api) => api.listTransactions(token, 3),
    listWithdrawals: (api) => api.listWithdrawals(token, 1),
    createWithdrawal: (api) => api.createWithdrawal(token, 9900, 'request-1'),
    refreshWithdrawal: (api) => api.refreshWithdrawal(token, 'withdrawal-1'),
  }),
  callsOf(WorkerScheduleApi, {
    getSchedules: (api) => api.getSchedules(token),
    updateDate: (api) => api.updateDate(token, '2027-01-31', 'CUSTOM', [interval]),
    updateWeekly: (api) => api.updateWeekly(token, [{ dayOfWeek: 7, intervals: [interval] }]),
    getServiceItems: (api) => api.getServiceItems(token),
    updateServiceItems: (api) => api.updateServiceItems(token, []),
  }),
  callsOf(WorkerServiceAreaApi, {
    get: (api) => api.get(token),
    save: (api) => api.save(token, { ...place, locationName: '静安里', radiusMeters: 8000 }),
    updateWorkStatus: (api) => api.updateWorkStatus(token, 'OFFLINE'),
  }),
  callsOf(WorkerCommercialPolicyApi, {
    get: (api) => api.get(token),
    updateTravel: (api) =>
      api.updateTravel(token, {
        supportedTravelModes: ['TAXI'],
        freeTravelEnabled: false,
        freeTravelDistanceMeters: 5000,
      }),
  }),
];
