/*
 * Turns a message's text into React nodes: links to the official hosts become anchors, and
 * everything between them goes through the emoji renderer.
 */
import { Fragment, type ReactNode } from 'react';
import { openLink } from '#shared/presentation/phone-apps.ts';
import { chatTextWithEmoji } from '#shared/ui/chat/chat-text-with-emoji.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { type SupportChatLink, supportChatLinks } from '../domain/support-chat-links.ts';
import styles from './support-chat-text.module.css';

/** A text of the chat, in which links to our own sites can be tapped. */
export function buildSupportChatText(text: string): ReactNode {
  const links = supportChatLinks(text);
  if (links.length === 0) return chatTextWithEmoji(text);
  // Each link brings along the plain text since the link before. Links at 3–10 and 12–20 give the
  // plain stretches 0–3 and 10–12, then the rest from 20.
  return [
    ...links.map((link, place) => (
      <Fragment key={link.start}>
        {chatTextWithEmoji(text.slice(links[place - 1]?.end ?? 0, link.start))}
        <TappableLink link={link}>{text.slice(link.start, link.end)}</TappableLink>
      </Fragment>
    )),
    <Fragment key="rest">{chatTextWithEmoji(text.slice(links.at(-1)?.end))}</Fragment>,
  ];
}

const TappableLink = ({ link: { url }, children }: { link: SupportChatLink; children: string }) => (
  <a
    className={styles.link}
    href={url}
    onClick={async (event) => {
      // Must come before the `await`: once the handler has yielded, the browser follows the
      // address itself.
      event.preventDefault();
      if (!(await openLink(url))) CorvaneToast.show('暂时无法打开该链接');
    }}
  >
    {children}
  </a>
);
