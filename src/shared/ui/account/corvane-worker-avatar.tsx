import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import { CorvaneAvatar } from './corvane-avatar.tsx';

interface CorvaneWorkerAvatarProps {
  imageUrl?: string | undefined;
  radius: number;
}

/** The small round picture of a technician, or the outline of a person. */
export const CorvaneWorkerAvatar = ({ imageUrl, radius }: CorvaneWorkerAvatarProps) => (
  <CorvaneAvatar
    imageUrl={imageUrl}
    radius={radius}
    fallback={<CorvaneIcon icon="person" size={1.2 * radius} />}
  />
);
