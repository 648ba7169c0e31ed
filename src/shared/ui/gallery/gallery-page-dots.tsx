import styles from './gallery-page-dots.module.css';

const mostDots = 9;

/** Which dots are shown, and how large: small ones at an end say that more are hidden there. */
export function pageDots(current: number, count: number): { page: number; size: number }[] {
  const visible = Math.min(mostDots, count);
  const start = Math.min(count - visible, Math.max(0, current - Math.floor(visible / 2)));
  return Array.from({ length: visible }, (_, index) => {
    const page = start + index;
    const hidesMore = (index === 0 && start > 0) || (index === visible - 1 && page < count - 1);
    return { page, size: page === current ? 8 : hidesMore ? 4 : 6 };
  });
}

export function GalleryPageDots({ current, count }: { current: number; count: number }) {
  return (
    <div
      className={styles.dots}
      role="img"
      aria-label={`图片位置：第 ${current + 1} 张，共 ${count} 张`}
      data-testid="corvaneImageGalleryIndex"
    >
      {pageDots(current, count).map(({ page, size }) => (
        <span key={page} className={styles.cell}>
          <span
            className={page === current ? styles.current : styles.dot}
            style={{ width: size, height: size }}
          />
        </span>
      ))}
    </div>
  );
}
