/*
 * Edits the contact part of an address form: name, form of address, phone number and label. The
 * values live in the caller's `details`; each input reports just its own field through `onChanged`
 * and shows the new value once the caller passes it back. The measured width of the card decides
 * whether the choice of 先生 or 女士 sits beside the name or in a row of its own. The label width and
 * the `required` validator are shared with the rest of the form.
 */
import { isValidChineseMainlandPhone } from '#core/input/number-rules.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneFormCell } from '#shared/ui/forms/corvane-form-cell.tsx';
import { CorvaneFormInputCell } from '#shared/ui/forms/corvane-form-input-cell.tsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import { chineseMainlandPhoneFormatter } from '#shared/ui/forms/input-formatter.ts';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneSelectableTag } from '#shared/ui/text/corvane-tag.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import type { AddressDetails } from '../application/address-form.ts';
import {
  type AddressLabel,
  addressLabels,
  type ContactGender,
  contactGenders,
} from '../domain/address-texts.ts';
import styles from './address-contact-card.module.css';

/** Leaves room for the hints on a narrow phone. */
export const labelWidth = 80;

/**
 * Builds a validator that returns undefined for valid text and the message otherwise. Text of
 * spaces alone counts as empty, but the value itself isn't trimmed.
 */
export const required = (message: string) => (text: string) => (text.trim() ? undefined : message);

/**
 * Follows the same convention as `required`: undefined means valid.
 */
const phoneError = (text: string) => (isValidChineseMainlandPhone(text) ? undefined : '请输入11位有效手机号');

interface AddressContactCardProps {
  details: AddressDetails;
  /**
   * Gets the changed field alone, such as `{ label: null }`, so the caller must merge it into the
   * known details. Replacing them would lose the other fields.
   */
  onChanged: (changes: Partial<AddressDetails>) => void;
}

/** Whom a technician meets at an address, and what the customer calls it. */
export function AddressContactCard({ details, onChanged }: AddressContactCardProps) {
  // On a phone below 360 px there is no room for them beside a name.
  const [card, isCompact] = useCompactLayout({ minWidth: 328 });
  // Down to there the labels give way: the hint and the choice beside it take 228 px with the gaps between them.
  const ownLabelWidth = isCompact ? labelWidth : `clamp(68px, 100% - 228px, ${labelWidth}px)`;
  // Built once and placed in one of two spots below, so both layouts share the same value and
  // handler.
  const genderChoice = (
    <GenderChoice value={details.contactGender} onChanged={(contactGender) => onChanged({ contactGender })} />
  );
  // In the wide layout, 300px to divide gives labels of 72px; from 308px up they stay at 80px, and
  // at 296px or less at 68px. Pressing the selected label tag again sends null, which leaves the
  // address without a label.
  return (
    <div ref={card}>
      <CorvaneSurfaceCard>
        <CorvaneDividedRows>
          <CorvaneFormInputCell
            label="联系人"
            labelWidth={ownLabelWidth}
            required
            hint="请输入联系人"
            textInputAction="next"
            value={details.contactName}
            onChanged={(contactName) => onChanged({ contactName })}
            validator={required('请输入联系人')}
            trailing={!isCompact && genderChoice}
            testId="customerAddressContactField"
          />
          {isCompact && (
            <CorvaneFormCell label="称呼" labelWidth={labelWidth}>
              {genderChoice}
            </CorvaneFormCell>
          )}
          <CorvaneFormInputCell
            label="手机号"
            labelWidth={ownLabelWidth}
            hint="请输入手机号"
            keyboardType="phone"
            formatters={[chineseMainlandPhoneFormatter]}
            value={details.contactPhone}
            onChanged={(contactPhone) => onChanged({ contactPhone })}
            validator={phoneError}
            testId="customerAddressPhoneField"
          />
          <CorvaneFormCell label="标签" labelWidth={ownLabelWidth}>
            <div className={styles.labels}>
              {(Object.keys(addressLabels) as AddressLabel[]).map((name) => (
                <CorvaneSelectableTag
                  key={name}
                  dense
                  label={addressLabels[name]}
                  selected={details.label === name}
                  onSelected={(isSelected) => onChanged({ label: isSelected ? name : null })}
                />
              ))}
            </div>
          </CorvaneFormCell>
        </CorvaneDividedRows>
      </CorvaneSurfaceCard>
    </div>
  );
}

interface GenderChoiceProps {
  /**
   * A plain string, so it may be a value outside `contactGenders`. Then no option is checked.
   */
  value: string;
  onChanged: (gender: ContactGender) => void;
}

/**
 * The options and their order come from the keys of `contactGenders`, so a new entry there appears
 * here without further change. `aria-checked` and the indicator use the same comparison and have
 * to stay in step.
 */
const GenderChoice = ({ value, onChanged }: GenderChoiceProps) => (
  <div className={styles.genders} role="radiogroup" aria-label="称呼">
    {(Object.keys(contactGenders) as ContactGender[]).map((gender) => (
      <CorvanePressable
        key={gender}
        className={styles.gender}
        role="radio"
        aria-checked={gender === value}
        onPressed={() => onChanged(gender)}
      >
        <CorvaneSelectionIndicator size={18} selected={gender === value} />
        {contactGenders[gender]}
      </CorvanePressable>
    ))}
  </div>
);
