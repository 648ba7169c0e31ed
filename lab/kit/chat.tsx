import { useState } from 'react';
import { files } from '#platform/files/index.ts';
import { ChatAudioMessage } from '#shared/ui/chat/chat-audio-message.tsx';
import { ChatDeliveryStatus } from '#shared/ui/chat/chat-delivery-status.tsx';
import { ChatTextController } from '#shared/ui/chat/chat-text-controller.ts';
import { CorvaneChatBubble } from '#shared/ui/chat/corvane-chat-bubble.tsx';
import { CorvaneChatComposer } from '#shared/ui/chat/corvane-chat-composer.tsx';
import { useChatInput } from '#shared/ui/chat/use-chat-input.ts';
import type { ChatVoiceRecording } from '#shared/ui/chat/use-voice-capture.ts';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

export const chatSection: KitSection = {
  id: 'chat',
  title: '聊天',
  Pieces: () => (
    <>
      <Sample name="CorvaneChatBubble with its surfaces, ChatDeliveryStatus" bare>
        <div style={{ display: 'grid', gap: 8, padding: 8 }}>
          <CorvaneChatBubble isMine={false} text="您好，今晚 20:00 可以上门吗？😊" onAvatarTap={() => {}} />
          <CorvaneChatBubble isMine text="可以" deliveryStatus={<ChatDeliveryStatus state="queued" />} />
          <CorvaneChatBubble
            isMine
            text="我带精油过来，您准备两条浴巾就好，其他都不用操心 👍🏽👨‍👩‍👧"
            deliveryStatus={<ChatDeliveryStatus state="failed" onRetry={() => {}} />}
          />
          <CorvaneChatBubble isMine={false} surface="card" label="澜栖汇小助手" groupPosition="top">
            卡片
          </CorvaneChatBubble>
          <CorvaneChatBubble isMine={false} surface="softCard">
            柔和的卡片
          </CorvaneChatBubble>
        </div>
      </Sample>
      <Composer />
    </>
  ),
};

function Composer() {
  const [controller] = useState(() => new ChatTextController());
  const [outcome, show] = useOutcome();
  const [voices, setVoices] = useState<readonly ChatVoiceRecording[]>([]);
  const input = useChatInput({
    controller,
    voice: {
      purpose: '用于录制语音。',
      startFailure: '录音失败，请稍后重试',
      sendFailure: '语音发送失败，请稍后重试',
      onRecorded: async (voice) => {
        setVoices((before) => [...before, voice]);
        show(`${voice.seconds}″，解码 ${(await decodedSeconds(voice.path)).toFixed(2)} 秒`);
      },
    },
  });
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
        onSend={() => show(controller.take())}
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

async function decodedSeconds(path: string) {
  const file = await files.read(path);
  const context = new OfflineAudioContext(1, 1, 48_000);
  return (await context.decodeAudioData((await file?.arrayBuffer()) ?? new ArrayBuffer())).duration;
}
