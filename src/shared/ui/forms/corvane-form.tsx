import { type ReactNode, useMemo } from 'react';
import { defaultFormLayout, type FormLayout, FormLayoutContext } from './form-layout.ts';
import type { CorvaneFormHandle } from './use-corvane-form.ts';
import { FormContext } from './use-form-field.ts';

interface CorvaneFormProps {
  /** From `useCorvaneForm`, to validate and reset the fields inside. */
  form?: CorvaneFormHandle;
  direction?: FormLayout['direction'];
  /** Nothing can be changed: what is typed while the rest is saved would go with the page. */
  isSaving?: boolean;
  children: ReactNode;
  className?: string;
}

/** Holds fields together: it lays out their rows, and its handle validates them all at once. */
export function CorvaneForm({
  form,
  direction = defaultFormLayout.direction,
  isSaving = false,
  children,
  className,
}: CorvaneFormProps) {
  const layout = useMemo(() => ({ ...defaultFormLayout, direction }), [direction]);
  return (
    <FormContext value={form}>
      <FormLayoutContext value={layout}>
        {/* A real form, so that password managers see what belongs together. It never submits by itself. */}
        <form
          ref={(element) => {
            if (form) form.element = element;
          }}
          className={className}
          inert={isSaving}
          noValidate
          onSubmit={(event) => event.preventDefault()}
        >
          {children}
        </form>
      </FormLayoutContext>
    </FormContext>
  );
}
