// Wraps the view's painting and rendering for route mode.
import type { PanelView } from '../../scene/contract.ts';
import type { RouteSession } from './contract.ts';

/** What route mode hangs on a view, once: the view's own work, and who hears when it is done. */
interface ViewHook {
  C: RouteSession | null;
  paint: PanelView['paint'];
  render: PanelView['renderer']['render'];
}

type HookedView = PanelView & { _wr3?: ViewHook };

/** From now on the session hears of every paint and every frame of the view, in place of the one before. */
export function listen(view: HookedView, session: RouteSession): void {
  view._wr3 ??= wrap(view);
  view._wr3.C = session;
}

/** The session hears nothing more. */
export function unlisten(view: HookedView, session: RouteSession): void {
  if (view._wr3?.C === session) view._wr3.C = null;
}

function wrap(view: PanelView): ViewHook {
  const { renderer } = view;
  const hook: ViewHook = { C: null, paint: view.paint, render: renderer.render };
  view.paint = () => {
    const result = hook.paint.call(view);
    tell(hook, 'fx');
    return result;
  };
  renderer.render = (...what) => {
    const result = hook.render.apply(renderer, what);
    tell(hook, 'frame');
    return result;
  };
  return hook;
}

/** The route never stops a paint or a frame. */
function tell({ C }: ViewHook, what: 'fx' | 'frame'): void {
  try {
    C?.[what]();
  } catch {
    // The view itself has done its work.
  }
}
