/*
 * Draws two chat cards about places: one shows a place that was sent, the other asks for one.
 * Neither keeps state; what they show and what a tap does come from the caller. On the first, the
 * card itself and its button share one callback, while on the second only the button does
 * something.
 */
import { clsx } from 'clsx';
import mapPicture from '#assets/images/tech-list-map-icon.svg';
import { unbrokenAddress } from '../../format/addresses.ts';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import card from './corvane-chat-card.module.css';
import { CorvaneChatCard } from './corvane-chat-card.tsx';
import styles from './corvane-chat-location-card.module.css';

interface CorvaneChatLocationCardProps {
  name: string;
  /**
   * Missing, empty or only spaces: its line is left out, and the button moves up beside the map.
   * The check trims, but the text is handed to `unbrokenAddress` untrimmed.
   */
  address?: string | undefined;
  onOpen: () => void;
}

/** A place that somebody has sent. */
export const CorvaneChatLocationCard = ({ name, address, onOpen }: CorvaneChatLocationCardProps) => (
  <CorvaneChatCard onTap={onOpen}>
    <CorvaneText className={card.title} maxLines={2}>
      {name}
    </CorvaneText>
    <div className={card.divider} />
    <div className={card.row}>
      <img src={mapPicture} width={60} height={60} alt="" />
      <div className={clsx(card.column, styles.place)}>
        {address?.trim() && (
          <CorvaneText className={card.quiet} maxLines={3}>
            {unbrokenAddress(address)}
          </CorvaneText>
        )}
        <CorvaneButton
          size="compact"
          label="查看位置"
          foregroundColor="#ffffff"
          backgroundColor="danger"
          onPressed={onOpen}
          className={card.action}
        />
      </div>
    </div>
  </CorvaneChatCard>
);

interface CorvaneChatLocationRequestCardProps {
  /** Without it nothing can be chosen at the moment. */
  onChoose: (() => void) | undefined;
  /**
   * Shows the button as loading. It is separate from `onChoose`, so a caller can show progress
   * whether or not a choice is possible.
   */
  isBusy: boolean;
}

/** Asks the person for the place where they want to be served. */
export const CorvaneChatLocationRequestCard = ({ onChoose, isBusy }: CorvaneChatLocationRequestCardProps) => (
  <CorvaneChatCard className={styles.request}>
    <div className={card.row}>
      <div className={card.column}>
        <CorvaneText className={card.subtitle}>邀请发送位置</CorvaneText>
        <CorvaneText className={clsx(card.quiet, styles.lines)}>
          {'选择服务地址，\n为你推荐附近技师'}
        </CorvaneText>
      </div>
      <img src={mapPicture} width={60} height={60} alt="" />
    </div>
    <CorvaneButton expand label="选择服务地址" loading={isBusy} onPressed={onChoose} />
  </CorvaneChatCard>
);
