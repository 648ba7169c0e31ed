import type { ConversationModel } from '#api/conversations-models.ts';
import { consultationEnabledProvider } from '#features/client-features/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { Chat } from './chat.tsx';

/** The chat between a customer and a technician, while the backend has chats switched on. */
export function AccountChatPage({ conversation }: { conversation: ConversationModel }) {
  if (useValue(consultationEnabledProvider)) return <Chat conversation={conversation} />;
  return (
    <CorvanePage appBar={<CorvaneAppBar title="咨询" />}>
      <CorvaneEmpty fullPage type="help" title="咨询暂未开放" />
    </CorvanePage>
  );
}
