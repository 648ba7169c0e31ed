/*
 * Draws the inputs for what workers tell about themselves: name, years of experience, height,
 * weight and an introduction. The component holds no state of its own: values come in through
 * `fields`, and an edit goes out through `onChanged` with just the one key that changed, so the
 * parent has to merge it and render again. Formatters cut the text down to what may be typed, and
 * the validators from the domain judge what is left. The introduction has no validator, just its
 * limit of 1000 characters.
 */
import { CorvaneFormInputCell } from '#shared/ui/forms/corvane-form-input-cell.tsx';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { digitsOnly, rewriting } from '#shared/ui/forms/input-formatter.ts';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import {
  validateExperience,
  validateHeight,
  validateName,
  validateWeight,
  type WorkerProfileFields,
} from '../domain/worker-profile-fields.ts';
import styles from './worker-details-fields.module.css';

/** Up to three digits and one decimal. */
const weightFormatter = rewriting((text) => /^\d{0,3}(\.\d?)?/.exec(text)?.[0] ?? '');

interface WorkerDetailsFieldsProps {
  /**
   * Height, weight and experience go out just as the input hands them over, without conversion to
   * a number. The weight passes through a prefix match first: 72.55 becomes 72.5, 1234 becomes
   * 123, and a text that starts with a letter becomes empty.
   */
  fields: WorkerProfileFields;
  /**
   * One edit carries a single key, such as `{ heightCm }`. A parent that replaced its fields with
   * it would lose the other four.
   */
  onChanged: (changes: Partial<WorkerProfileFields>) => void;
  /** In the application, before there is anything to change. */
  isOnboarding?: boolean;
}

/** What technicians write about themselves. It lies in a `CorvaneForm`. */
export const WorkerDetailsFields = ({
  fields,
  onChanged,
  isOnboarding = false,
}: WorkerDetailsFieldsProps) => (
  <>
    <CorvaneSurfaceCard>
      <CorvaneDividedRows>
        <CorvaneFormInputCell
          label="昵称"
          hint="例如：瑶瑶养生"
          required
          textInputAction="next"
          maxLength={5}
          value={fields.displayName}
          onChanged={(displayName) => onChanged({ displayName })}
          validator={(text) => validateName(text, isOnboarding)}
        />
        <CorvaneFormInputCell
          label="从业经验"
          hint={isOnboarding ? '没有经验填 0' : undefined}
          suffixText="年"
          required
          keyboardType="number"
          textInputAction="done"
          formatters={[digitsOnly]}
          value={fields.yearsExperience}
          onChanged={(yearsExperience) => onChanged({ yearsExperience })}
          validator={validateExperience}
        />
        <CorvaneFormInputCell
          label="身高"
          hint="选填"
          suffixText="cm"
          keyboardType="number"
          formatters={[digitsOnly]}
          value={fields.heightCm}
          onChanged={(heightCm) => onChanged({ heightCm })}
          validator={validateHeight}
        />
        <CorvaneFormInputCell
          label="体重"
          hint="选填"
          suffixText="kg"
          keyboardType="decimal"
          formatters={[weightFormatter]}
          value={fields.weightKg}
          onChanged={(weightKg) => onChanged({ weightKg })}
          validator={validateWeight}
        />
      </CorvaneDividedRows>
    </CorvaneSurfaceCard>
    <CorvaneSurfaceCard className={styles.introduction}>
      <CorvaneText as="h2" variant="itemTitle">
        介绍
      </CorvaneText>
      <CorvaneTextarea
        look="plain"
        hint="介绍服务经验、擅长项目和服务理念"
        semanticLabel="介绍"
        maxLength={1000}
        minLines={4}
        maxLines={6}
        showCounter={false}
        value={fields.introduction}
        onChanged={(introduction) => onChanged({ introduction })}
      />
    </CorvaneSurfaceCard>
  </>
);
