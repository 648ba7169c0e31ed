import type { IconName } from '../icons/icon-shapes.ts';
import type { Color } from '../theme/color.ts';

export type CorvaneStatusTone = 'danger' | 'info' | 'neutral' | 'success' | 'warning' | 'accent';

/** How the status of something is shown. */
export interface StatusPresentation {
  readonly icon: IconName;
  readonly label: string;
  readonly tone: CorvaneStatusTone;
}

/** The colours of any status. */
export const corvaneStatusToneColors: Record<
  CorvaneStatusTone,
  { background: Color; border: Color; foreground: Color }
> = {
  danger: { background: '#fdecec', border: '#f2c5c5', foreground: '#a83a3a' },
  info: { background: '#fffde7', border: '#fff9c5', foreground: 'onSurface' },
  neutral: { background: '#f1f2f1', border: '#dadddc', foreground: '#5d6561' },
  success: { background: '#e7f7ed', border: '#b9e3c9', foreground: '#137a49' },
  warning: { background: '#fff3d6', border: '#ffd98a', foreground: '#925400' },
  accent: { background: '#f2eaff', border: '#d9c5f7', foreground: '#6c469b' },
};
