import { useTextScale } from '#shared/ui/theme/text-scale.tsx';

/** Beyond this, pictures make room for the texts of the invitation pages. */
const largestUsualScale = 1.4;

export const useLargeText = () => useTextScale() > largestUsualScale;
