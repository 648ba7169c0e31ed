import { expect, test } from 'vitest';
import {
  ClientFeatureSettingsChange,
  ClientFeatureSettingsModel,
  concernsClient,
  isFeatureEnabled,
} from './client-feature-settings-models.ts';
import { ConversationMessageModel, ConversationPageModel } from './conversations-models.ts';
import { HomeBannerModel } from './home-banners-models.ts';
import { AddressLookupModel } from './location-models.ts';
import { PostCommentModel, PostModel, withCommentChange } from './social-content-models.ts';
import { SupportMessage } from './support-chat-models.ts';

test('features that nobody describes are off', () => {
  const settings = ClientFeatureSettingsModel.fromJson({
    groups: { xiaomi: { postsEnabled: true, reviewsEnabled: 'true' }, vivo: 7 },
  });
  expect(isFeatureEnabled(settings, 'xiaomi', 'posts')).toBe(true);
  expect(isFeatureEnabled(settings, 'xiaomi', 'reviews')).toBe(false);
  expect(isFeatureEnabled(settings, 'vivo', 'posts')).toBe(false);
  expect(isFeatureEnabled(settings, undefined, 'posts')).toBe(false);
  expect(ClientFeatureSettingsModel.fromJson({ groups: [] })).toEqual({ groups: {} });
});

test.each([
  [{}, true],
  [{ appVersion: '2.3.1' }, false],
  [{ appVersion: '' }, true],
  [{ buildNumber: 58 }, false],
  [{ buildNumber: 0 }, true],
  [{ buildNumber: '58' }, true],
  [{ clientGroup: 'vivo' }, false],
  [{ clientGroup: '' }, false],
  [{ appVersion: '2.3.0', buildNumber: 57, clientGroup: 'xiaomi' }, true],
])('the change of features %j concerns this client: %s', (change, concerned) => {
  const client = { versionName: '2.3.0', buildNumber: 57, deviceGroup: 'xiaomi' } as const;
  expect(concernsClient(ClientFeatureSettingsChange.fromJson(change), client)).toBe(concerned);
  expect(concernsClient(ClientFeatureSettingsChange.fromJson(change), {})).toBe(true);
});

test('a comment counts where its review stands, and never below nothing', () => {
  const post = PostModel.fromJson({
    id: 'post',
    status: 'PUBLISHED',
    likeCount: 0,
    commentCount: 0,
    submittedAt: '2027-01-01',
    media: [],
  });
  const comment = (status?: string) =>
    PostCommentModel.fromJson({ id: 'comment', content: '好看', submittedAt: '2027-01-01', status });
  expect(withCommentChange(post, comment(), 1)).toEqual({ ...post, commentCount: 1 });
  expect(withCommentChange(post, comment(), -1)).toEqual(post);
  expect(withCommentChange(post, comment('PENDING'), 1)).toEqual({ ...post, ownPendingCommentCount: 1 });
  expect(withCommentChange(post, comment('HIDDEN'), 1)).toBe(post);
});

test('what is kept as JSON reads back the same', () => {
  const banner = HomeBannerModel.fromJson({
    id: 'b',
    title: '春',
    imageUrl: '/b',
    actionType: 'SERVICE_ITEM',
  });
  expect(HomeBannerModel.fromJson(JSON.parse(JSON.stringify(banner)))).toEqual(banner);
  expect(HomeBannerModel.fromJson({ ...banner, actionType: 'service_item' }).actionType).toBe('NONE');
});

test('a page of conversations needs no numbers, but the hidden ones', () => {
  expect(ConversationPageModel.fromJson({ suppressedConversationIds: ['chat'] })).toEqual({
    items: [],
    page: 1,
    pageSize: 20,
    total: 0,
    suppressedConversationIds: ['chat'],
  });
  expect(() => ConversationPageModel.fromJson({})).toThrow('suppressedConversationIds');
});

test('places without a name are dropped, and those without an id are named by their point', () => {
  const point = { latitude: 31.2, longitude: 121.5 };
  const { places } = AddressLookupModel.fromJson({ places: [{ ...point, name: ' 静安里 ' }, point, 'x'] });
  expect(places).toEqual([
    {
      id: '31.2,121.5',
      name: '静安里',
      formattedAddress: '',
      location: point,
      distanceMeters: 0,
      kind: 'poi',
    },
  ]);
});

test('a message brings what its kind promises, or else its plain text', () => {
  const message = { id: 'm', sequence: 1, senderType: 'ADMIN', createdAt: '2027-01-01T08:00:00Z' };
  const payload = { name: '静安里', latitude: 31.2, longitude: 121.5 };
  const read = (json: object) => SupportMessage.fromJson({ ...message, ...json });
  expect(read({ type: 'LOCATION', payload }).location).toEqual({ ...payload, automatic: false });
  expect(read({ type: 'TEXT', payload })).not.toHaveProperty('location');
  for (const odd of [
    { type: 'LOCATION', payload: { latitude: 31.2, longitude: 121.5 } },
    { type: 'WORKER_RECOMMENDATION', payload: { gold: true, location: payload, worker: null } },
    { type: 'ORDER', payload: [], senderDisplayName: 5 },
  ]) {
    const { location, recommendation, content } = read({ ...odd, content: '[消息]' });
    expect([location, recommendation, content]).toEqual([undefined, undefined, '[消息]']);
  }
  const chatMessage = { ...message, conversationId: 'c', type: 'ORDER', content: '[订单]', payload: ['?'] };
  expect(ConversationMessageModel.fromJson(chatMessage)).not.toHaveProperty('payload');
});
