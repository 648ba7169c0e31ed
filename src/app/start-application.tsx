import type { ReactNode } from 'react';
import type { AppConfig } from '#core/config/app-config.ts';
import { AppSplash } from './app-splash.tsx';

/** Makes the real application. Called once the person has agreed, and again if a first try failed. */
export async function startApplication(_config: AppConfig): Promise<ReactNode> {
  return <AppSplash />;
}
