import { CorvaneAppBarSearchField } from '../bars/corvane-app-bar-search-field.tsx';

interface CorvaneChatSearchFieldProps {
  value: string;
  onChanged: (text: string) => void;
  hintText: string;
  autoFocus?: boolean;
}

/** Searches a list while somebody types: the chats, or the banks. */
export const CorvaneChatSearchField = ({ onChanged, ...field }: CorvaneChatSearchFieldProps) => (
  <CorvaneAppBarSearchField
    {...field}
    isLarge
    width="100%"
    onChanged={onChanged}
    onClear={() => onChanged('')}
  />
);
