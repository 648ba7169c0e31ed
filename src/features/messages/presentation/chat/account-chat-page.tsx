import { useState } from 'react';
import type { ConversationModel } from '#api/conversations-models.ts';
import { consultationEnabledProvider } from '#features/client-features/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { ChatTextController } from '#shared/ui/chat/chat-text-controller.ts';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { Chat } from './chat.tsx';

/** The chat between a customer and a technician, while the backend has chats switched on. */
export function AccountChatPage({ conversation }: { conversation: ConversationModel }) {
  // What is written outlasts a moment in which chats are switched off.
  const [text] = useState(() => new ChatTextController());
  if (useValue(consultationEnabledProvider)) return <Chat conversation={conversation} text={text} />;
  return (
    <CorvanePage appBar={<CorvaneAppBar title="咨询" />}>
      <CorvaneEmpty fullPage type="help" title="咨询暂未开放" />
    </CorvanePage>
  );
}
