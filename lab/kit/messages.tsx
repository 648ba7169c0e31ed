import { useRef, useState } from 'react';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import {
  CorvaneChatMessageList,
  type CorvaneChatMessageListHandle,
} from '#shared/ui/lists/corvane-chat-message-list.tsx';
import { type KitSection, Sample } from './kit-page.tsx';

/** Messages of very different heights, numbered by their age. */
const messages = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => `消息 ${from + index}`);

const itself = (message: string) => message;

const messageRow = (message: string) => {
  const lines = (Number(message.split(' ')[1]) * 7) % 5;
  return (
    <div style={{ padding: '10px 16px', lineHeight: '22px' }}>
      <b>{message}</b>
      {Array.from({ length: lines }, (_, line) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines never move
        <div key={line}>请问今天下午还能预约吗？</div>
      ))}
    </div>
  );
};

function Messages() {
  const list = useRef<CorvaneChatMessageListHandle>(null);
  const [range, setRange] = useState({ from: 1000, to: 1050 });
  const [items, setItems] = useState(() => messages(range.from, range.to));
  const [inView, setInView] = useState('');
  const [hasKeyboard, setKeyboard] = useState(false);
  const isLoading = useRef(false);
  const show = (from: number, to: number) => {
    setRange({ from, to });
    setItems(messages(from, to));
  };
  const loadOlder = async () => {
    if (isLoading.current || range.from <= 600) return;
    isLoading.current = true;
    await new Promise((resolve) => setTimeout(resolve, 100));
    isLoading.current = false;
    setRange(({ from, to }) => {
      setItems(messages(from - 50, to));
      return { from: from - 50, to };
    });
  };
  return (
    <>
      <Sample name="CorvaneChatMessageList: older ones come in at the top" bare>
        <div style={{ height: hasKeyboard ? 260 : 560, background: '#fff' }}>
          <CorvaneChatMessageList
            ref={list}
            items={items}
            itemKey={itself}
            itemBuilder={messageRow}
            padding="12px 0"
            header={<div style={{ padding: 16 }}>加载更早消息</div>}
            onNearStart={() => void loadOlder()}
            onItemsInView={(seen) => setInView(`${seen[0]}–${seen.at(-1)}`)}
            testId="messages"
          />
        </div>
        <output>{inView}</output>
      </Sample>
      <Sample name="what happens meanwhile">
        <CorvaneButton type="text" label="来了一条" onPressed={() => show(range.from, range.to + 1)} />
        <CorvaneButton type="text" label="键盘" onPressed={() => setKeyboard(!hasKeyboard)} />
        <CorvaneButton
          type="text"
          label="之前的后到"
          onPressed={() => setItems([...items.slice(0, -1), ...messages(2000, 2006), ...items.slice(-1)])}
        />
        <CorvaneButton
          type="text"
          label="最新"
          onPressed={() => list.current?.scrollToEnd({ animate: true })}
        />
      </Sample>
    </>
  );
}

export const messagesSection: KitSection = { id: 'messages', title: '消息列表', Pieces: Messages };
