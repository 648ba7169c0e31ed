const drawings = import.meta.glob<string>('../../../assets/navigation/*.svg', {
  eager: true,
  import: 'default',
  query: '?raw',
});

export type NavigationIcon =
  'home' | 'merchant' | 'discover' | 'messages' | 'profile' | 'workbench' | 'orders';

/** The still drawing as SVG text, in the colours of the theme. */
export function navigationDrawing(icon: NavigationIcon, state: 'default' | 'selected') {
  const drawing = drawings[`../../../assets/navigation/${icon}-${state}.svg`] as string;
  return drawing
    .replaceAll(/#(?!FFE60F)\w{6}\b/gi, 'var(--color-on-surface)')
    .replaceAll(/#FFE60F/gi, 'var(--color-primary)');
}
