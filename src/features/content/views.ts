/** What other features draw with, and the hooks that go with it. */
export { type Interaction, useInteraction } from './presentation/use-interaction.ts';
