// The worker that computes formulas. A request that fails is answered with null.
import { Calculator } from './calculator.ts';
import type { Request } from './contents.ts';

const calculator = new Calculator();

self.addEventListener('message', async ({ data }: MessageEvent<Request>) => {
  self.postMessage(await calculator.answer(data).catch(() => null));
});
