import type { Measurement } from './measure.ts';

/** Sharing a 30 MB document: how long the page stands still, against handing it over as one base64 text. */
export const bytes: Measurement = {
  name: 'bridge-30-mb',
  unit: 'ms',
  path: '/bench/bridge.html',
  run: (page) =>
    page.evaluate(async () => {
      const pdf = new Uint8Array(30_000_000);
      const ours = await window.longestBlock(() =>
        window.VaroBridge.call('share', { name: 'a.pdf' }, { pdf }),
      );
      const other = await window.longestBlock(() => {
        let text = '';
        for (let at = 0; at < pdf.length; at += 0x8000) {
          text += String.fromCharCode(...pdf.subarray(at, at + 0x8000));
        }
        window.VaroHost!.chunkAppend('r0:pdf', btoa(text));
      });
      return { ours, other };
    }),
};
