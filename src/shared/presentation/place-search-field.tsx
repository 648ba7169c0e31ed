import { CorvaneAppBarSearchField } from '#shared/ui/bars/corvane-app-bar-search-field.tsx';

interface PlaceSearchFieldProps {
  value: string;
  /** Called with each change; `immediately` when the person doesn't want to wait. */
  onSearch: (text: string, options?: { immediately: boolean }) => void;
  testId: string;
}

export const PlaceSearchField = ({ value, onSearch, testId }: PlaceSearchFieldProps) => (
  <CorvaneAppBarSearchField
    width="100%"
    hintText="搜索小区、街道或地点"
    value={value}
    onChanged={onSearch}
    onSubmitted={() => onSearch(value, { immediately: true })}
    onClear={() => onSearch('')}
    testId={testId}
  />
);
