// Real fingers for a measurement, and the main thread's counters.
import type { CDPSession } from 'playwright-core';

/** The browser's counters by name: `TaskDuration` and `ScriptDuration` in seconds, `RecalcStyleCount` … */
export async function metricsOf(devtools: CDPSession): Promise<Record<string, number>> {
  await devtools.send('Performance.enable');
  const { metrics } = await devtools.send('Performance.getMetrics');
  return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
}

/** As a finger's do, the moves come 60 times a second and wait for no answer. */
export async function at60Hz(count: number, move: (step: number) => Promise<unknown>): Promise<void> {
  const begun = performance.now();
  const sent = [];
  for (let step = 0; step < count; step++) {
    sent.push(move(step));
    await new Promise((go) => setTimeout(go, begun + ((step + 1) * 1000) / 60 - performance.now()));
  }
  await Promise.all(sent);
}
