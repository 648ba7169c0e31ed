import { createContext, useContext } from 'react';

export interface FormLayout {
  /** `horizontal` puts the label beside the value, `vertical` above it. */
  direction: 'horizontal' | 'vertical';
  /** Of the column in which horizontal rows show their labels. */
  labelWidth: number;
}

export const defaultFormLayout: FormLayout = { direction: 'horizontal', labelWidth: 96 };

export const FormLayoutContext = createContext(defaultFormLayout);

/** How the form around lays out its rows; rows outside of any form get the usual layout. */
export const useFormLayout = () => useContext(FormLayoutContext);
