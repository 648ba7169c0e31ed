import { port } from '#runtime/providers/index.ts';
import type { RegionOption } from './region-option.ts';

export interface RegionRepository {
  /** The regions directly beneath another one, or the provinces. */
  listChildren(parentCode?: string): Promise<readonly RegionOption[]>;
}

export const regionRepositoryProvider = port<RegionRepository>('RegionRepository');
