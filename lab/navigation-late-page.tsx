import { useRoute } from '#runtime/navigation/index.ts';

export function LatePage({ name }: { name: string }) {
  const route = useRoute();
  return (
    <main aria-label="后加载的页面">
      <p>你好，{name}</p>
      <button type="button" onClick={() => route.close()}>
        返回
      </button>
    </main>
  );
}
