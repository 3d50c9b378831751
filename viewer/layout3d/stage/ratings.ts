// Reads the breakers' rated currents for their labels.
import { call } from '../base/app.ts';
import { lsSet } from '../base/storage.ts';
import { errText, t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { S } from '../state.ts';
import { paintLayers } from './display-sheet.ts';
import { buildAmps, clearAmps } from './labels.ts';

/** An answer that the server could not complete is good for so long, ms. */
const PARTIAL_MS = 120_000;

/** Shows the ratings of the panel on the stage, and asks for them where they are not known well enough. */
export async function loadAmps(): Promise<void> {
  if (!S.amps || !S.cur || !S.view) return;
  const { exportId } = S.cur;
  const known = S.ampsData[exportId];
  if (known && (!known.partial || Date.now() - known.at < PARTIAL_MS)) return buildAmps();
  if (S.ampsBusy === exportId) return;
  S.ampsBusy = exportId;
  paintLayers();
  toast(t('Reading the amps…'));
  const answer = await call('l3d_amps', { export_id: exportId });
  if (S.ampsBusy === exportId) S.ampsBusy = 0;
  paintLayers();
  const wanted = S.amps && S.cur?.exportId === exportId;
  if (!answer.ok || !answer.items || typeof answer.items !== 'object') {
    if (wanted) toast(errText(answer, 'The amps could not be read — try again.'), 'err');
    return;
  }
  const { items, partial } = answer;
  S.ampsData[exportId] = { items, partial: partial === true, at: Date.now() };
  if (!wanted) return;
  if (Object.keys(items).length === 0) toast(t('No breaker amps are known for this panel.'));
  buildAmps();
}

/** Switches the ratings on or off, and remembers it on this device. */
export function setAmps(on: boolean): void {
  S.amps = on;
  lsSet('varo_l3d_amps', on ? '1' : '0');
  if (on) {
    buildAmps();
    void loadAmps();
  } else clearAmps();
  paintLayers();
}
