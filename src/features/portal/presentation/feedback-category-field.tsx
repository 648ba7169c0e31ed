/*
 * Draws the categories as a group of radio tiles and ties them to the form around them, so that
 * submitting without a choice shows a message beneath the card. The chosen category stays with the
 * caller: a press goes through the form field to the caller's callback, and the new value comes
 * back as a prop.
 */
import { clsx } from 'clsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { ChoiceTiles } from '#shared/ui/forms/choice-tiles.tsx';
import { useFormField } from '#shared/ui/forms/use-form-field.ts';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import styles from './feedback-category-field.module.css';
import { RequiredLabel } from './required-label.tsx';

interface FeedbackCategoryFieldProps {
  label: string;
  categories: readonly (readonly [category: string, label: string])[];
  selected: string;
  /**
   * Undefined locks the choice, as the tiles then get no press handler.
   */
  onSelected: ((category: string) => void) | undefined;
}

/** One of a few categories, which must be chosen. */
export function FeedbackCategoryField({
  label,
  categories,
  selected,
  onSelected,
}: FeedbackCategoryFieldProps) {
  // The tiles call the field's change and not onSelected directly, so the field learns of the
  // choice and its message can go.
  const field = useFormField({
    value: selected,
    onChanged: onSelected,
    // The empty string means that nothing is chosen, so no category may have it as its code. The
    // label '举报类型' gives '请选择举报类型'.
    validator: (category) => (category ? undefined : `请选择${label}`),
  });
  return (
    <div>
      <CorvaneSurfaceCard padding={16}>
        <RequiredLabel>{label}</RequiredLabel>
        <div className={styles.choices} role="radiogroup" aria-label={label} data-testid="feedbackCategory">
          <ChoiceTiles columns={[categories.length, 2]} minWidth={240} maxTextScale={20 / 14}>
            {categories.map(([category, name]) => (
              <CorvanePressable
                key={category}
                className={clsx(styles.choice, category === selected && styles.selected)}
                onPressed={onSelected && (() => field.change(category))}
                role="radio"
                aria-checked={category === selected}
                testId={`feedbackCategory${category}`}
              >
                {name}
              </CorvanePressable>
            ))}
          </ChoiceTiles>
        </div>
      </CorvaneSurfaceCard>
      {field.errorText && (
        <p className={styles.error} role="alert">
          {field.errorText}
        </p>
      )}
    </div>
  );
}
