import { AccountBlocksApi } from '../account-blocks-api.ts';
import { AccountDevicesApi } from '../account-devices-api.ts';
import { AccountProfileApi } from '../account-profile-api.ts';
import { AppVersionsApi } from '../app-versions-api.ts';
import { AuthApi } from '../auth-api.ts';
import { BookingSettingsApi } from '../booking-settings-api.ts';
import { ClientFeatureSettingsApi } from '../client-feature-settings-api.ts';
import { ConversationsApi } from '../conversations-api.ts';
import { CustomerAddressesApi } from '../customer-addresses-api.ts';
import type { CustomerAddressBody } from '../customer-addresses-models.ts';
import { CustomerCouponsApi } from '../customer-coupons-api.ts';
import { CustomerInvitationApi } from '../customer-invitation-api.ts';
import { HomeBannersApi } from '../home-banners-api.ts';
import { LocationApi } from '../location-api.ts';
import { PortalApi } from '../portal-api.ts';
import { PushDevicesApi, type PushRegistration } from '../push-devices-api.ts';
import { ReceivingOptionsApi } from '../receiving-options-api.ts';
import { RegionCodesApi } from '../region-codes-api.ts';
import { ServiceCatalogApi } from '../service-catalog-api.ts';
import { SocialContentApi } from '../social-content-api.ts';
import { SupportChatApi } from '../support-chat-api.ts';
import { callsOf, type EndpointCalls, token } from './record-requests.ts';

const client = { deviceId: 'device-1', appVersion: '2.3.0', buildNumber: 57, inviterCode: 'LQ88' };
const page = { page: 2, pageSize: 20 };
const place = { latitude: 31.2, longitude: 121.5 };
const push: PushRegistration = { installationId: 'device-1', provider: 'GETUI', platform: 'ANDROID' };

const address: CustomerAddressBody = {
  contactName: '林安',
  contactGender: 'FEMALE',
  contactPhone: '13800000000',
  mapAddress: '静安里',
  formattedAddress: '上海市静安区静安里',
  provinceCode: '310000',
  provinceName: '上海市',
  cityCode: '310100',
  cityName: '上海市',
  districtCode: '310106',
  districtName: '静安区',
  doorplate: '2 号楼 501',
  ...place,
  label: null,
};

export const accountCalls: readonly EndpointCalls[] = [
  callsOf(AuthApi, {
    loginProviders: (api) => api.loginProviders(),
    sendPhoneCode: (api) => api.sendPhoneCode('13800000000'),
    loginWithPhone: (api) => api.loginWithPhone('13800000000', '123456', client),
    loginWithPassword: (api) => api.loginWithPassword('13800000000', 'secret', { deviceId: 'device-1' }),
    loginWithCarrierToken: (api) => api.loginWithCarrierToken('carrier-token', client),
    loginWithWechat: (api) => api.loginWithWechat('wechat-code', client),
    continueWechatLogin: (api) => api.continueWechatLogin('ticket', client),
    bindWechatPhone: (api) => api.bindWechatPhone('ticket', '13800000000', '123456', client),
    bindWechatCarrierPhone: (api) => api.bindWechatCarrierPhone('ticket', 'carrier-token', client),
    refresh: (api) => api.refresh('refresh-token', 'request-1'),
    logout: (api) => api.logout(token),
    sendPasswordChangeCode: (api) => api.sendPasswordChangeCode(token, 'PHONE'),
    changePassword: (api) => api.changePassword(token, 'EMAIL', '123456', 'new-secret'),
    accountCancellationEligibility: (api) => api.accountCancellationEligibility(token),
    requestAccountCancellation: (api) => api.requestAccountCancellation(token, 'receipt'),
    accountCancellationStatus: (api) => api.accountCancellationStatus('receipt'),
  }),
  callsOf(AccountProfileApi, {
    getProfile: (api) => api.getProfile(token),
    updateProfile: (api) => api.updateProfile(token, { displayName: null, gender: 'FEMALE', birthday: null }),
    uploadAvatar: (api) => api.uploadAvatar(token, 'photos/me.jpg'),
    getBindings: (api) => api.getBindings(token),
    manageBinding: (api) => api.manageBinding(token, 'wechat', { code: 'wechat-code' }),
    sendEmailCode: (api) => api.sendEmailCode(token, 'me@example.cn'),
    bindEmail: (api) => api.bindEmail(token, 'me@example.cn', '123456'),
    sendBindingPhoneCode: (api) => api.sendBindingPhoneCode(token, '13800000000'),
    bindPhone: (api) => api.bindPhone(token, '13800000000', '123456'),
    sendCurrentPhoneCode: (api) => api.sendCurrentPhoneCode(token),
    verifyCurrentPhone: (api) => api.verifyCurrentPhone(token, '123456'),
    sendChangedPhoneCode: (api) => api.sendChangedPhoneCode(token, 'ticket', '13900000000'),
    changePhone: (api) => api.changePhone(token, 'ticket', '13900000000', '123456'),
  }),
  callsOf(AccountBlocksApi, {
    list: (api) => api.list(token),
    block: (api) => api.block(token, 'account/1'),
    unblock: (api) => api.unblock(token, 'account 1'),
    relationship: (api) => api.relationship(token, 'account-1'),
  }),
  callsOf(AccountDevicesApi, {
    sync: (api) =>
      api.sync(token, {
        installationId: 'device-1',
        platform: 'ANDROID',
        appEnvironment: 'test',
        brand: 'Xiaomi',
        manufacturer: null,
        model: null,
        modelName: null,
        osName: null,
        osVersion: null,
        androidVersion: null,
        appVersion: null,
        buildNumber: null,
      }),
  }),
  callsOf(PushDevicesApi, {
    register: (api) => api.register(token, { ...push, providerToken: 'push-token', appEnvironment: 'test' }),
    deactivate: (api) => api.deactivate(token, push),
    markOpened: (api) => api.markOpened(token, 'push-1'),
    unreadCount: (api) => api.unreadCount(token),
  }),
  callsOf(AppVersionsApi, { check: (api) => api.check('ANDROID', '2.3.0', 57) }),
  callsOf(ClientFeatureSettingsApi, { get: (api) => api.get() }),
  callsOf(LocationApi, {
    search: (api) => api.search(token, { keyword: '静安里', city: '上海市' }),
    nearby: (api) => api.nearby(token, place),
    reverse: (api) => api.reverse(token, place),
    resolve: (api) => api.resolve(token, place, true),
  }),
  callsOf(RegionCodesApi, { listChildren: (api) => api.listChildren('310000') }),
  callsOf(CustomerAddressesApi, {
    list: (api) => api.list(token),
    create: (api) => api.create(token, address),
    update: (api) => api.update(token, 'address-1', address),
    remove: (api) => api.remove(token, 'address-1'),
    setDefault: (api) => api.setDefault(token, 'address-1'),
  }),
  callsOf(ConversationsApi, {
    list: (api) => api.list(token, page),
    createDirect: (api) => api.createDirect(token, 'account-1'),
    syncEvents: (api) => api.syncEvents(token, 'chat-1', 0),
    acknowledgeEvents: (api) => api.acknowledgeEvents(token, 'chat-1', 7),
    markRead: (api) => api.markRead(token, 'chat-1', 7),
    send: (api) => api.send(token, 'chat-1', 'message-1', '你好'),
    sendLocation: (api) => api.sendLocation(token, 'chat-1', 'message-1', { ...place, name: '静安里' }),
    sendOrder: (api) => api.sendOrder(token, 'chat-1', 'message-1', 'order-1'),
    sendCouponGrant: (api) => api.sendCouponGrant(token, 'chat-1', 'message-1', 'template-1'),
    sendServiceItem: (api) => api.sendServiceItem(token, 'chat-1', 'message-1', 'service-1'),
    sendImage: (api) => api.sendImage(token, 'chat-1', 'message-1', 'photos/tea.png'),
    sendAudio: (api) => api.sendAudio(token, 'chat-1', 'message-1', 'voice/a.ogg', 7),
    sendVideo: (api) => api.sendVideo(token, 'chat-1', 'message-1', 'videos/a.mp4', 12, 'photos/a.jpg'),
    videoUpload: (api) => api.videoUpload(token, 'chat-1').constructor.name,
    orderStatuses: (api) => api.orderStatuses(token, 'chat-1', ['order-1', 'order-2']),
    shareableOrders: (api) => api.shareableOrders(token, 'chat-1'),
    shareableServiceItems: (api) => api.shareableServiceItems(token, 'chat-1'),
    orderViewerRole: (api) => api.orderViewerRole(token, 'chat-1', 'order-1'),
    serviceBooking: (api) => api.serviceBooking(token, 'chat-1', 'message-1'),
    messageThumbnail: (api) => api.messageThumbnail(token, 'chat-1', 'message-1'),
    messageFile: (api) => api.messageFile(token, 'chat-1', 'message-1'),
    downloadMessageFile: (api) => api.downloadMessageFile(token, 'chat-1', 'message-1', 'media/a.jpg'),
  }),
  callsOf(SocialContentApi, {
    listWorkerPosts: (api) => api.listWorkerPosts(token, page),
    listOwnPosts: (api) => api.listOwnPosts(token, page),
    listPublishedPosts: (api) => api.listPublishedPosts(token, 'account-1', 3),
    getHomepage: (api) => api.getHomepage(token, 'account-1'),
    setFollowing: (api) => api.setFollowing(token, 'account-1', true),
    createPost: (api) => api.createPost(token, ' 春天 ', ['photos/a.jpg', 'photos/b.jpg']),
    deletePost: (api) => api.deletePost(token, 'post-1'),
    setLiked: (api) => api.setLiked(token, 'post-1', false),
    recordPostView: (api) => api.recordPostView(token, 'post-1'),
    listComments: (api) => api.listComments(token, 'post-1', page),
    createComment: (api) => api.createComment(token, 'post-1', '好看'),
    deleteComment: (api) => api.deleteComment(token, 'post-1', 'comment-1'),
    downloadOwnMedia: (api) => api.downloadOwnMedia(token, 'media-1', 'original'),
  }),
  callsOf(ServiceCatalogApi, { list: (api) => api.list(1) }),
  callsOf(HomeBannersApi, { list: (api) => api.list() }),
  callsOf(BookingSettingsApi, { get: (api) => api.get() }),
  callsOf(CustomerCouponsApi, {
    listMine: (api) => api.listMine(token),
    listAvailable: (api) =>
      api.listAvailable(token, { serviceItemId: 'service-1', serviceAmountCents: 19900 }),
    claimGrant: (api) => api.claimGrant(token, 'grant-1'),
    listIssuableWorkerTemplates: (api) => api.listIssuableWorkerTemplates(token, 'chat-1'),
    listSentGrants: (api) => api.listSentGrants(token),
    cancelSentGrant: (api) => api.cancelSentGrant(token, 'grant-1'),
  }),
  callsOf(CustomerInvitationApi, {
    summary: (api) => api.summary(token),
    binding: (api) => api.binding(token),
    previewInviter: (api) => api.previewInviter(token, 'LQ88'),
    bindInviter: (api) => api.bindInviter(token, 'LQ88'),
  }),
  callsOf(SupportChatApi, {
    summary: (api) => api.summary(token, async () => undefined),
    open: (api) => api.open(token),
    messages: (api) => api.messages(token, 'support-1', 7),
    sendText: (api) => api.sendText(token, 'support-1', 'message-1', '你好'),
    sendLocation: (api) =>
      api.sendLocation(token, 'support-1', 'message-1', { ...place, name: '静安里', automatic: false }),
    sendOrder: (api) => api.sendOrder(token, 'support-1', 'message-1', 'order-1'),
    markRead: (api) => api.markRead(token, 'support-1', 7),
    orders: (api) => api.orders(token, 1),
    sendMedia: (api) =>
      api.sendMedia(token, 'support-1', 'message-1', {
        mediaType: 'AUDIO',
        path: 'voice/a.ogg',
        durationSeconds: 7,
      }),
    file: (api) => api.file(token, 'support-1', 'message-1', { thumbnail: true }),
    download: (api) => api.download(token, 'support-1', 'message-1', 'media/a.jpg', { thumbnail: true }),
  }),
  callsOf(
    PortalApi,
    {
      unreadNotificationCount: (api) => api.unreadNotificationCount(token),
      notifications: (api) => api.notifications(token, page),
      markNotificationRead: (api) => api.markNotificationRead(token, 'notice-1'),
      markAllNotificationsRead: (api) => api.markAllNotificationsRead(token),
      announcements: (api) => api.announcements(token, page),
      feedback: (api) => api.feedback(token, { ...page, statusGroup: 'OPEN' }),
      feedbackDetail: (api) => api.feedbackDetail(token, 'feedback-1'),
      replyFeedback: (api) => api.replyFeedback(token, 'feedback-1', '谢谢'),
      createFeedback: (api) => api.createFeedback(token, 'OTHER', ' 很好 ', ['photos/a.jpg']),
      downloadFeedbackAttachment: (api) => api.downloadFeedbackAttachment(token, 'feedback-1', 'picture-1'),
      reports: (api) => api.reports(token, page),
      createReport: (api) =>
        api.createReport(token, {
          targetType: 'POST',
          category: 'SPAM',
          description: ' 广告 ',
          filePaths: [],
        }),
      downloadReportAttachment: (api) => api.downloadReportAttachment(token, 'report-1', 'picture-1'),
    },
    'worker',
  ),
  callsOf(ReceivingOptionsApi, { listBankOptions: (api) => api.listBankOptions() }),
];
