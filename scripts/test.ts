import { spawnSync } from 'node:child_process';

for (const script of ['check', 'test:logic', 'test:flows']) {
  const { status } = spawnSync('npm', ['run', script], { stdio: 'inherit' });
  if (status !== 0) process.exit(status ?? 1);
}
