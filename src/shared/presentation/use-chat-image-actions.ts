import { StateError } from '#core/errors/state-error.ts';
import { photoLibraryServiceProvider } from '#core/media/photo-library-service.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';

/**
 * Offers to save a picture of a chat, and to delete its message where `onDelete` is given. It may also have been opened above
 * the chat, so whoever shows it says where.
 */
export function useChatImageActions() {
  const providers = useProviders();
  const actions = useAction(
    async (navigator: Navigator, load: () => Promise<Blob>, onDelete?: () => Promise<unknown>) => {
      const chosen = await showCorvaneCupertinoActionSheet(navigator, [
        { value: 'save', label: '保存到相册' },
        ...(onDelete ? [{ value: 'delete', label: '删除消息', destructive: true }] : []),
      ]);
      if (chosen === 'delete') await onDelete?.();
      if (chosen !== 'save') return;
      const bytes = new Uint8Array(await (await load()).arrayBuffer());
      await providers.read(photoLibraryServiceProvider).saveImage(bytes);
      return { success: '已保存到相册' };
    },
    failureToast('图片保存失败，请重试', [StateError]),
  );
  return actions.run;
}
