import { AuthApi } from '../auth-api.ts';
import { callsOf } from './record-requests.ts';

const token = 'access-token';
const client = { deviceId: 'device-1', appVersion: '2.3.0', buildNumber: 57, inviterCode: 'LQ88' };

export const accountCalls = [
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
];
