import { useEffect, useRef, useState } from 'react';
import unseen from '../text/corvane-unseen-text.module.css';

interface News {
  readonly sequence: number;
  readonly content: string;
}

/**
 * Says what arrives in an open chat to people who don't see it. `newest` is the last message that isn't their own; those
 * before it are in the list, which would never stop if it spoke itself.
 */
export function ChatNews({ newest }: { newest: News | undefined }) {
  const sequence = newest?.sequence ?? 0;
  const heard = useRef(sequence);
  const [news, setNews] = useState<News>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: one that is edited or removed is no news
  useEffect(() => {
    if (sequence <= heard.current) return;
    heard.current = sequence;
    setNews(newest);
  }, [sequence]);
  return (
    <div className={unseen.text} role="status">
      {/* With its key, the same words are said again. */}
      {news && <span key={news.sequence}>新消息：{news.content}</span>}
    </div>
  );
}
