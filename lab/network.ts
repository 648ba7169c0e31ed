import { AuthApi } from '#api/auth-api.ts';
import { ApiClient } from '#api/client/api-client.ts';
import { ConversationsApi } from '#api/conversations-api.ts';
import { ConversationsRealtimeClient } from '#api/realtime/conversations-realtime-client.ts';
import { OrderRealtimeClient } from '#api/realtime/order-realtime-client.ts';
import { RealtimeConnectionManager } from '#api/realtime/realtime-connection-manager.ts';
import { AppConfig } from '#core/config/app-config.ts';
import { readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import { errorText } from '#core/errors/error-text.ts';
import { uploadImageDimensions } from '#core/media/upload-image.ts';
import { uploadImages } from '#core/media/upload-image-preprocessor.ts';
import { RefreshingAccessTokenProvider } from '#core/session/refreshing-access-token-provider.ts';
import {
  grantedSession,
  SecureSessionStore,
  type StoredAuthSession,
} from '#core/session/secure-session-store.ts';
import { files } from '#platform/files/index.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';

// The way to the backend without the app around it. Sign in, pull the plug, reload in the middle: it goes on.

const { apiBaseUrl } = AppConfig.fromEnvironment();
const client = new ApiClient();
const auth = new AuthApi(client, apiBaseUrl);
const sessionStore = new SecureSessionStore(secureStorage);
const tokenProvider = new RefreshingAccessTokenProvider(sessionStore, async (refreshToken, requestId) =>
  grantedSession(await auth.refresh(refreshToken, requestId)),
);
client.accessTokens = tokenProvider;

const realtime = new RealtimeConnectionManager({
  apiBaseUrl,
  sessionStore,
  tokenProvider,
  readVersion: readInstalledAppVersion,
});
const orders = new OrderRealtimeClient(realtime);
const chats = new ConversationsRealtimeClient(realtime);
orders.ready.listen(() => countUp('orders'));
chats.connections.listen(() => countUp('chats'));

const conversations = new ConversationsApi(client, apiBaseUrl);
const videoPath = 'lab/video.mp4';
const picturePath = 'lab/picture';

const element = <E extends HTMLElement>(id: string) => document.getElementById(id) as E;
const show = (id: string, text: string) => {
  element(id).textContent = text;
};
const countUp = (id: string) => show(id, String(Number(element(id).textContent) + 1));

function onPicked(id: string, use: (file: File) => Promise<void>) {
  const input = element<HTMLInputElement>(id);
  input.onchange = () => input.files?.[0] && use(input.files[0]);
}

function follow(session: StoredAuthSession | undefined) {
  show('account', session?.accountId ?? '没有登录');
  realtime.bindAccount(session?.accountId);
  if (!session) return;
  orders.connect();
  chats.connect();
}

element('sign-in').onclick = async () => {
  const phone = '13800000001';
  await auth.sendPhoneCode(phone);
  const session = grantedSession(await auth.loginWithPhone(phone, '246810', { deviceId: 'lab' }));
  await sessionStore.write(session);
  follow(session);
};

element('sign-out').onclick = async () => {
  const session = await sessionStore.read();
  if (session) await sessionStore.replaceIfCurrent(session);
  follow(undefined);
};

// Three calls at once, as a screen makes them when it opens.
element('ask').onclick = async () => {
  const ask = () => tokenProvider.authorized((token) => auth.accountCancellationEligibility(token));
  const answers = await Promise.allSettled([ask(), ask(), ask()]);
  show(
    'answers',
    answers.map((answer) => (answer.status === 'fulfilled' ? '好' : errorText(answer.reason))).join(' '),
  );
};

onPicked('video', async (video) => {
  await files.write(videoPath, video);
  show('progress', '已存好');
});

element('send-video').onclick = async () => {
  const video = await files.read(videoPath);
  if (!video) return;
  try {
    await tokenProvider.authorized(async (token) => {
      const { id } = await conversations.createDirect(token, 'account-13800000003');
      return conversations.videoUpload(token, id).send(30, video, {
        clientMessageId: 'lab-video',
        onProgress: (sentBytes, totalBytes) =>
          show('progress', `${Math.round((sentBytes / totalBytes) * 100)}%`),
      });
    });
    show('progress', '已发送');
  } catch (error) {
    show('progress', errorText(error));
  }
};

onPicked('picture', async (picture) => {
  await files.write(picturePath, picture);
  const { bytes, format } = await uploadImages.prepareChatThumbnail(picturePath);
  const { width, height } = await uploadImageDimensions(bytes);
  element<HTMLImageElement>('prepared').src = URL.createObjectURL(
    new Blob([bytes], { type: `image/${format}` }),
  );
  show('dimensions', `${width} × ${height}`);
});

follow(await sessionStore.read());
