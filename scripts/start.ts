import { build } from 'vite';
import { startDemo } from '#demo/start-demo.ts';

await build({ logLevel: 'warn' });
const { url } = await startDemo({ port: Number(process.env.PORT ?? 5100), dist: 'dist' });
console.log(`澜栖汇 is at ${url}`);
