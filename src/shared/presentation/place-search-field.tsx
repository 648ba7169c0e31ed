import { CorvaneIconButton } from '#shared/ui/buttons/corvane-icon-button.tsx';
import { CorvaneInput } from '#shared/ui/forms/corvane-input.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';

interface PlaceSearchFieldProps {
  value: string;
  /** Hears each change, and with `immediately` that the person doesn't want to wait. */
  onSearch: (text: string, options?: { immediately: boolean }) => void;
  testId: string;
}

export const PlaceSearchField = ({ value, onSearch, testId }: PlaceSearchFieldProps) => (
  <CorvaneInput
    look="filled"
    backgroundColor="background"
    icon={<CorvaneIcon icon="search" size={20} color="onSurfaceVariant" />}
    hint="搜索小区、街道或地点"
    textInputAction="search"
    value={value}
    onChanged={onSearch}
    onSubmitted={() => onSearch(value, { immediately: true })}
    trailing={
      value && (
        <CorvaneIconButton
          icon="clear"
          iconSize={20}
          color="onSurfaceVariant"
          semanticLabel="清空搜索"
          onPressed={() => onSearch('')}
        />
      )
    }
    testId={testId}
  />
);
