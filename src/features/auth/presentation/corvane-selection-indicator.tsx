import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { cssColor } from '#shared/ui/theme/color.ts';

interface CorvaneSelectionIndicatorProps {
  selected: boolean;
  size: number;
}

export function CorvaneSelectionIndicator({ selected, size }: CorvaneSelectionIndicatorProps) {
  return (
    <span
      style={{
        borderRadius: '50%',
        color: cssColor(selected ? 'onPrimary' : 'outline'),
        backgroundColor: cssColor(selected ? 'primary' : 'transparent'),
      }}
    >
      <CorvaneIcon icon={selected ? 'check' : 'circle'} size={size} />
    </span>
  );
}
