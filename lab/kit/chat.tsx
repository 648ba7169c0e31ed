/*
 * Shows chat interface pieces with fixed sample data, followed by a composer that really takes
 * text and voice. The fixed samples share one order and one handler that does nothing, so pressing
 * them changes no state here. The composer keeps its own state: a text controller, which the input
 * hook and the composer view must share, and a list of recordings. A finished recording is
 * appended to that list, which adds a bubble, and its file is then decoded so that the recorder's
 * length and the decoded length appear side by side in the outcome.
 */
import { useState } from 'react';
import { files } from '#platform/files/index.ts';
import { ChatAudioMessage } from '#shared/ui/chat/chat-audio-message.tsx';
import { ChatDeliveryStatus } from '#shared/ui/chat/chat-delivery-status.tsx';
import { ChatMediaPreparation } from '#shared/ui/chat/chat-media-preparation.tsx';
import { ChatTextController } from '#shared/ui/chat/chat-text-controller.ts';
import { CorvaneChatBubble } from '#shared/ui/chat/corvane-chat-bubble.tsx';
import { CorvaneChatDateSeparator, CorvaneChatSystemMessage } from '#shared/ui/chat/corvane-chat-chrome.tsx';
import { CorvaneChatComposer } from '#shared/ui/chat/corvane-chat-composer.tsx';
import {
  CorvaneChatLocationCard,
  CorvaneChatLocationRequestCard,
} from '#shared/ui/chat/corvane-chat-location-card.tsx';
import { CorvaneChatMoreMenu } from '#shared/ui/chat/corvane-chat-more-menu.tsx';
import { CorvaneChatOrderCard } from '#shared/ui/chat/corvane-chat-order-card.tsx';
import { CorvaneChatOrderPickerItem } from '#shared/ui/chat/corvane-chat-share-item.tsx';
import { useChatInput } from '#shared/ui/chat/use-chat-input.ts';
import type { ChatVoiceRecording } from '#shared/ui/chat/use-voice-capture.ts';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

const tap = () => {};
/**
 * Serves in two shapes: whole, as the payload of the order cards, and spread into the props of the
 * picker item, so renaming a key touches both uses. The total is in cents, 22_880 being 228.80
 * yuan. The start time carries its own offset, so it names the same instant (05:00 UTC) in
 * whatever time zone the page runs.
 */
const order = {
  status: 'PENDING_PAYMENT',
  serviceName: '肩颈舒缓',
  durationMinutes: 60,
  paidTotalCents: 22_880,
  appointmentStartAt: '2027-01-03T13:00:00+08:00',
  workerDisplayName: '沈知夏',
};

export const chatSection: KitSection = {
  id: 'chat',
  title: '聊天',
  // The two order cards get the same payload and differ in the reminder flag and the side of the
  // bubble, which makes them easy to compare. Of the two delivery states, the failed one gets a
  // retry handler. The second menu action is passed without a handler. Composer can be used above
  // its definition because function declarations are hoisted.
  Pieces: () => (
    <>
      <Sample name="CorvaneChatBubble with its surfaces, ChatDeliveryStatus" bare>
        <div style={{ display: 'grid', gap: 8, padding: 8 }}>
          <CorvaneChatBubble isMine={false} text="您好，今晚 20:00 可以上门吗？😊" onAvatarTap={tap} />
          <CorvaneChatBubble isMine text="可以" deliveryStatus={<ChatDeliveryStatus state="queued" />} />
          <CorvaneChatBubble
            isMine
            text="我带精油过来，您准备两条浴巾就好，其他都不用操心 👍🏽👨‍👩‍👧"
            deliveryStatus={<ChatDeliveryStatus state="failed" onRetry={tap} />}
          />
          <CorvaneChatDateSeparator label="昨天" />
          <CorvaneChatBubble isMine={false} surface="softCard" label="澜栖汇小助手">
            <CorvaneChatOrderCard isPaymentReminder payload={order} onOpen={tap} />
          </CorvaneChatBubble>
          <CorvaneChatBubble isMine surface="softCard">
            <CorvaneChatOrderCard payload={order} onOpen={tap} />
          </CorvaneChatBubble>
          <CorvaneChatBubble isMine surface="softCard">
            <CorvaneChatLocationCard name="文新家园 5 幢" address="杭州市西湖区文三西路" onOpen={tap} />
          </CorvaneChatBubble>
          <CorvaneChatBubble isMine={false} surface="card">
            <CorvaneChatLocationRequestCard isBusy={false} onChoose={tap} />
          </CorvaneChatBubble>
          <CorvaneChatSystemMessage text="客服小栖已接入" />
          <ChatMediaPreparation media={{ kind: 'album' }} />
          <ChatMediaPreparation media={{ kind: 'video' }} />
        </div>
      </Sample>
      <Sample name="CorvaneChatMoreMenu, CorvaneChatOrderPickerItem" bare>
        <CorvaneSurfaceCard padding={16}>
          <div style={{ textAlign: 'end' }}>
            <CorvaneChatMoreMenu
              tooltip="聊天更多操作"
              actions={[
                { label: '举报', icon: 'report', onPressed: tap },
                { label: '拉黑', icon: 'block' },
              ]}
            />
          </div>
          <CorvaneChatOrderPickerItem
            {...order}
            orderNo="LX202701011243400001"
            coverImageUrl={undefined}
            onSend={tap}
            sendTestId="sendOrder"
          />
        </CorvaneSurfaceCard>
      </Sample>
      <Composer />
    </>
  ),
};

function Composer() {
  // The initializer is passed as a function so that one controller is built on mount and kept. A
  // new instance on a later render would lose the typed text.
  const [controller] = useState(() => new ChatTextController());
  const [outcome, show] = useOutcome();
  // Holds the recordings in the order they were made, until the section unmounts. The array is
  // replaced, not mutated, since React compares references to decide whether to render.
  const [voices, setVoices] = useState<readonly ChatVoiceRecording[]>([]);
  const input = useChatInput({
    controller,
    voice: {
      purpose: '用于录制语音。',
      startFailure: '录音失败，请稍后重试',
      sendFailure: '语音发送失败，请稍后重试',
      // The recording is appended before decoding starts, so its bubble does not wait for the
      // decoder and stays even if decoding fails. The updater form matters because this callback
      // may hold an older render's list.
      onRecorded: async (voice) => {
        setVoices((before) => [...before, voice]);
        // A recording counted as 3 seconds whose audio decodes to 3.0421 reads "3″，解码 3.04 秒". If
        // decoding rejects, this promise rejects too and the outcome keeps its former text.
        show(`${voice.seconds}″，解码 ${(await decodedSeconds(voice.path)).toFixed(2)} 秒`);
      },
    },
  });
  // The parity of the index picks the side: recordings 0 and 2 appear as one's own, recording 1 as
  // the other person's. The bubble and the audio message inside it must use the same test to
  // agree. The path acts as key, id and source at once, so it has to be unique per recording.
  return (
    <Sample name="CorvaneChatComposer, ChatAudioMessage" bare>
      {outcome}
      <div style={{ display: 'grid', gap: 8, padding: 8 }}>
        {voices.map(({ path, seconds }, index) => (
          <CorvaneChatBubble key={path} isMine={index % 2 === 0}>
            <ChatAudioMessage
              id={path}
              loadPath={async () => path}
              durationSeconds={seconds}
              isMine={index % 2 === 0}
            />
          </CorvaneChatBubble>
        ))}
      </div>
      <CorvaneChatComposer
        controller={controller}
        hintText="发消息"
        onSend={() =>
          void controller.handOver(async (text) => {
            // The text goes no further than the outcome, and the callback resolves to true for
            // whatever it receives.
            show(text);
            return true;
          })
        }
        input={input}
        actions={[
          { label: '相册', icon: 'image', onTap: () => show('相册') },
          { label: '拍摄', icon: 'camera', onTap: () => show('拍摄') },
          { label: '位置', icon: 'location', onTap: () => show('位置') },
          { label: '订单', icon: 'receipt', onTap: () => show('订单') },
          { label: '优惠券', icon: 'coupon', onTap: () => show('优惠券') },
        ]}
      />
    </Sample>
  );
}

/**
 * Measures a recording by decoding it, independently of the seconds the recorder reported. When no
 * file is found an empty buffer is decoded instead, which makes the decoder reject, so a lost file
 * surfaces as an error and not as a length of 0.
 */
async function decodedSeconds(path: string) {
  const file = await files.read(path);
  // One channel and one frame are enough because nothing is rendered: the context exists for its
  // decoder, and its own length does not limit the decoded audio. An offline context also needs no
  // output device.
  const context = new OfflineAudioContext(1, 1, 48_000);
  return (await context.decodeAudioData((await file?.arrayBuffer()) ?? new ArrayBuffer())).duration;
}
