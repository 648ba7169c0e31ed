// @vitest-environment happy-dom
import { act, useState } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CorvaneFeedbackForm } from './corvane-feedback-form.tsx';
import { emptySlots } from './feedback-image-slots.tsx';

/**
 * Created anew before each test and unmounted after it. The helpers below search the whole
 * document, so a form left over from an earlier test would be found as well.
 */
let root: Root;

// React expects this flag wherever act is used and warns about updates without it.
beforeEach(() => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  root = createRoot(document.body.appendChild(document.createElement('div')));
});

afterEach(() => act(() => root.unmount()));

/**
 * Keeps only the category in state. The content comes from the prop and typing changes nothing, so
 * a test changes the text by rendering again.
 */
function Report({ content, onSubmit }: { content: string; onSubmit: () => void }) {
  const [category, setCategory] = useState('');
  return (
    <CorvaneFeedbackForm
      noun="举报"
      categories={[['其他', '其他']]}
      selectedCategory={category}
      onCategorySelected={setCategory}
      content={content}
      onContentChanged={() => {}}
      contentHint=""
      contentValidator={(text) => (text ? undefined : '请填写举报内容')}
      images={[]}
      imageLimit={6}
      onPickImages={() => {}}
      onRemoveImage={() => {}}
      submitting={false}
      onSubmit={onSubmit}
    />
  );
}

const press = (testId: string) =>
  act(() => document.querySelector<HTMLElement>(`[data-testid="${testId}"]`)?.click());
const messages = () => Array.from(document.querySelectorAll('[role="alert"]'), (alert) => alert.textContent);

test('submits only what has a category and holds', () => {
  const onSubmit = vi.fn();
  act(() => root.render(<Report content="" onSubmit={onSubmit} />));
  expect(messages()).toEqual([]);

  // The messages come in document order, the category's before the content's.
  press('feedbackSubmit');
  expect(messages()).toEqual(['请选择举报类型', '请填写举报内容']);
  // Choosing a category clears its message without another submit, while the content's message
  // stays.
  press('feedbackCategory其他');
  expect(messages()).toEqual(['请填写举报内容']);
  expect(onSubmit).not.toHaveBeenCalled();

  // The same component in the same root keeps its state, so the category chosen above still counts
  // and only the content was missing.
  act(() => root.render(<Report content="私下转账" onSubmit={onSubmit} />));
  press('feedbackSubmit');
  expect(onSubmit).toHaveBeenCalledOnce();
});

test.each([
  [0, 3, 3],
  [2, 3, 1],
  [3, 3, 0],
  [1, 6, 2],
  [4, 6, 1],
  [6, 6, 0],
])('%d of %d pictures leave %d empty slots', (count, limit, slots) => {
  expect(emptySlots(count, limit)).toBe(slots);
});
