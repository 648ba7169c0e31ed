/*
 * Lets a technician write a text, arrange pictures and submit both for review. The pictures picked
 * beforehand seed one photo list, and the tiles, the preview page and the submission all work on
 * it, so a change of order or a removal reaches each of them. While a submission runs, typing,
 * dragging and tapping the tiles are switched off, which keeps the form equal to what is being
 * sent. Failures leave the page open with its contents.
 */
import { useState } from 'react';
import type { PickedMedia } from '#core/media/album.ts';
import { usePhoneBindingGate } from '#features/profile/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { useFormPhotos } from '#shared/presentation/use-form-photos.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import { CorvaneSortable, CorvaneSortableItem } from '#shared/ui/sorting/corvane-sortable.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { createPost, mostPostPictures, tooManyPostPictures } from '../application/own-posts.ts';
import { socialContentErrorMessage } from '../domain/social-content-error-message.ts';
import styles from './create-post-page.module.css';
import { PostImagePreviewPage } from './post-image-preview-page.tsx';
import { postPictureLimits } from './post-picture-limits.ts';
import { PostsAvailabilityGate } from './posts-availability-gate.tsx';

interface CreatePostPageProps {
  /**
   * Only the first selection: it seeds the form's own list, which can then grow up to
   * mostPostPictures.
   */
  pictures: readonly PickedMedia[];
}

/** Where a technician says something about pictures and posts them. */
export const CreatePostPage = (props: CreatePostPageProps) => (
  <PostsAvailabilityGate>
    <PostForm {...props} />
  </PostsAvailabilityGate>
);

function PostForm({ pictures }: CreatePostPageProps) {
  const providers = useProviders();
  const route = useRoute();
  const phoneGate = usePhoneBindingGate();
  const [text, setText] = useState('');
  // The files and paths of this list are read by the same index: files[2] is drawn under the key
  // and drag id paths[2]. The two must stay in step, and a path must be unique within the form.
  const photos = useFormPhotos({
    ...postPictureLimits,
    initial: pictures,
    maximum: mostPostPictures,
    overflowText: tooManyPostPictures,
  });

  // The text is checked before the pictures, and the first check that fails shows its toast and
  // ends the run, so nothing is sent and only one message appears. What createPost throws ends up
  // in the second function.
  const submit = useAction(
    async () => {
      // Spaces alone come out empty and count as no text. The trimmed form is also what gets
      // posted: ' hi ' goes out as 'hi'.
      const content = text.trim();
      if (!content) return CorvaneToast.show('请填写动态内容');
      if (photos.paths.length === 0) return CorvaneToast.show('请至少选择一张图片');
      await createPost(providers, { content, paths: photos.paths });
      // Success is announced only if the close went through, so a page that didn't close here
      // stays silent.
      if (route.close()) CorvaneToast.success('动态已提交审核');
    },
    async (error) => {
      // A missing phone number is the gate's business; once it reports the error as handled, no
      // toast follows. Other errors are put into words here.
      if (await phoneGate.handlePhoneBindingRequired(error)) return;
      CorvaneToast.show(socialContentErrorMessage(error));
    },
  );

  // The preview receives the form's own remove function, so a picture taken out there also leaves
  // the tiles and the submission.
  const preview = (index: number) =>
    void route.push(
      <PostImagePreviewPage pictures={photos.files} initialIndex={index} onRemoved={photos.remove} />,
      { kind: 'overlay', name: 'postImagePreview' },
    );
  // Picking takes the submit handler away, so a post can't go out before the chosen pictures are
  // in the list. The tile for adding more disappears once the count reaches mostPostPictures.
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="发布动态" />}
      backgroundColor="surface"
      className={styles.content}
      bottomBar={
        <CorvaneBottomButton
          label="提交审核"
          loading={submit.isBusy}
          onPressed={photos.isPicking ? undefined : () => void submit.run()}
          testId="submitPostButton"
        />
      }
    >
      <CorvaneTextarea
        look="plain"
        className={styles.text}
        value={text}
        onChanged={setText}
        hint="这一刻的想法"
        maxLength={1000}
        showCounter={false}
        minLines={4}
        maxLines={5}
        enabled={!submit.isBusy}
        testId="postContentField"
      />
      <div className={styles.tiles}>
        <CorvaneSortable ids={photos.paths} onMoved={photos.move} layout="grid">
          {photos.files.map((file, index) => (
            <CorvaneSortableItem
              key={photos.paths[index]}
              id={photos.paths[index] as string}
              enabled={!submit.isBusy}
            >
              {(attributes, isDragged) => (
                <CorvanePressable
                  {...attributes}
                  className={isDragged ? styles.lifted : styles.tile}
                  semanticLabel={`预览第 ${index + 1} 张图片`}
                  onPressed={submit.isBusy ? undefined : () => preview(index)}
                  testId={`postPicture_${index}`}
                >
                  <CorvaneImage image={file} />
                </CorvanePressable>
              )}
            </CorvaneSortableItem>
          ))}
        </CorvaneSortable>
        {photos.files.length < mostPostPictures && (
          <CorvanePressable
            className={styles.add}
            semanticLabel="添加图片"
            onPressed={submit.isBusy ? undefined : photos.pick}
            testId="addPostPicture"
          >
            <CorvaneIcon icon="add" size={32} />
          </CorvanePressable>
        )}
      </div>
      <CorvaneText as="p" variant="secondary">
        {`最多 ${mostPostPictures} 张，已选择 ${photos.files.length} 张`}
      </CorvaneText>
      <CorvaneText as="p" variant="secondary" className={styles.note}>
        内容提交后由平台审核，审核通过才会显示在技师主页。
      </CorvaneText>
    </CorvanePage>
  );
}
