// The app's configuration: rights, and what another screen asks to show.
import type { FocusRequest, Layout3dConfig, Layout3dState } from '../state.ts';

/** Outside the app a developer says in the page's address how it starts. `glb` names a model to open at once. */
export function fromAddress(given: Layout3dConfig, search: string): { config: Layout3dConfig; glb: string } {
  const query = new URLSearchParams(search);
  const config = { ...given };
  for (const name of ['lang', 'theme', 'mode', 'title'] as const) {
    const value = query.get(name);
    if (value) config[name] = value;
  }
  if (query.has('staff')) {
    config.staff = query.get('staff') === '1';
    if (!query.has('mode')) config.mode = config.staff ? 'staff' : 'guest';
  }
  if (query.has('capture')) config.capture = { kind: 'rfq', rfqId: 1, count: 0 };
  return { config, glb: query.get('glb') ?? '' };
}

/** What another screen asks to open and highlight; null when it names no export. */
export function readFocus(focus: Layout3dConfig['focus']): FocusRequest | null {
  const asked = String(focus?.exportId ?? '').trim();
  const exportId = /^\d+$/.test(asked) ? Number(asked) : 0;
  if (!exportId) return null;
  const nodes: unknown[] = Array.isArray(focus?.nodes) ? focus.nodes : [];
  return { exportId, nodes: nodes.map((node) => String(node ?? '')).filter(Boolean) };
}

type Rights = Pick<
  Layout3dState,
  'staffUi' | 'pns' | 'canRequest' | 'wiresOn' | 'wiresMark' | 'wiresUndoAll' | 'focus' | 'routeCfg'
>;

/** What the user may see and do here, and what another screen asked for. */
export function rightsOf(config: Layout3dConfig): Rights {
  const staffUi = config.mode === 'staff';
  const wiresOn = staffUi && config.wires?.view === true;
  const focus = readFocus(config.focus);
  return {
    staffUi,
    pns: config.staff === true,
    canRequest: staffUi && config.canRequest === true,
    wiresOn,
    wiresMark: wiresOn && config.wires?.mark === true,
    wiresUndoAll: wiresOn && config.wires?.undoAll === true,
    focus,
    routeCfg: (focus && config.route) || null,
  };
}
