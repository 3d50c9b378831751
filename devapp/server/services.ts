// Finds the service files of this folder and asks them: for a page's start configuration, and for an action's answer.
import type { BridgeResult } from '../../viewer/bridge/contract.ts';
import { type Context, refuse, type ServiceFile } from './types.ts';

/** The service files by name. */
export type Services = ReadonlyMap<string, ServiceFile>;

const sources = import.meta.glob<ServiceFile>(['./*.ts', '!./*.test.ts', '!./{main,offline,services}.ts']);

/** A file that fails to load takes only its own actions with it. */
export async function loadServices(): Promise<Services> {
  const found = new Map<string, ServiceFile>();
  for (const [path, load] of Object.entries(sources)) {
    try {
      found.set(path.slice(2, -3), await load());
    } catch (failure) {
      console.error(`devapp/server/${path.slice(2)} does not load:`, failure);
    }
  }
  return found;
}

/** What a page starts with: its own service's configuration and the keys that every screen gets. */
export async function configuration(services: Services, ctx: Context): Promise<object> {
  const all = await Promise.all([...services.values()].map((file) => file.everyConfig?.(ctx)));
  const own = await services.get(ctx.screen)?.config?.(ctx);
  const { query } = ctx;
  return Object.assign(
    { lang: query.get('lang') ?? 'en', theme: query.get('theme') ?? 'light' },
    ...all,
    own,
  );
}

/** The answer of the calling screen's own file, else of any that knows the action. */
export async function askService(
  services: Services,
  action: string,
  ask: unknown,
  ctx: Context,
): Promise<BridgeResult<object>> {
  const shared = [...services.values()].filter((file) => !file.ownScreenOnly);
  const file = [services.get(ctx.screen), ...shared].find(
    (one) => one?.actions && Object.hasOwn(one.actions, action),
  );
  if (!file) {
    console.warn(`No service answers ${action}`);
    return refuse('unknown_action', `The stand-in does not know ${action}.`, `${action}: إجراء غير معروف.`);
  }
  try {
    return { ok: true, ...((await file.actions![action]!(ask, ctx)) as object) };
  } catch (failure) {
    console.error(`${action} failed:`, failure);
    return refuse('error', `The stand-in failed: ${(failure as Error).message}`, 'حدث خطأ في الخادم.', 500);
  }
}
