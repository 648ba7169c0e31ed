import '#shared/ui/theme/theme.css';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { NavigationView, Navigator } from '#runtime/navigation/index.ts';
import { applyTextScale } from '#shared/ui/theme/text-scale.tsx';
import { buttonsSection } from './kit/buttons.tsx';
import { dialogsSection } from './kit/dialogs.tsx';
import { Kit, type KitSection } from './kit/kit-page.tsx';
import { textSection } from './kit/text.tsx';
import { themeSection } from './kit/theme.tsx';

// One entry a group of pieces. `kit.html?only=buttons` shows one alone, `&scale=1.5` with larger texts.
const sections: KitSection[] = [themeSection, textSection, buttonsSection, dialogsSection];

const query = new URLSearchParams(location.search);
const only = query.get('only');
applyTextScale(Number(query.get('scale') ?? 1));

createRoot(document.getElementById('root') as HTMLElement).render(
  <StrictMode>
    <NavigationView
      navigator={new Navigator()}
      root={<Kit sections={sections.filter(({ id }) => !only || id === only)} />}
    />
  </StrictMode>,
);
