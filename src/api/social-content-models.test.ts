import { expect, test } from 'vitest';
import { publishedMediaUrl } from './social-content-models.ts';

test.each(['https://api.test/api/v1', 'https://api.test/api/v1/'])(
  'a post’s pictures lie below the backend’s address, however it is written: %s',
  (apiBase) => {
    expect(publishedMediaUrl(apiBase, 'm/1', 'thumbnail')).toBe(
      'https://api.test/api/v1/public/post-media/m%2F1/content?variant=thumbnail',
    );
  },
);
