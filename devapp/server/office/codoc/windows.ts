// The app's own news for the windows that show a live document: somebody else has changed it.
import type { Context } from '../../types.ts';

const windowsOf = ({ room }: Context) =>
  room.part('windows on live documents', () => new Map<string, { id: number; hasNews: boolean }>());

/** The host gives each open page a name of its own. */
const nameOf = ({ query }: Context) => query.get('window') ?? '';

export function watchDocument(ctx: Context, id: number): void {
  windowsOf(ctx).set(nameOf(ctx), { id, hasNews: false });
}

export function tellOthers(ctx: Context, id: number): void {
  for (const [name, window] of windowsOf(ctx)) window.hasNews ||= window.id === id && name !== nameOf(ctx);
}

/** The document of which the calling window has news; null when there is none. */
export function takeNews(ctx: Context): number | null {
  const window = windowsOf(ctx).get(nameOf(ctx));
  if (!window?.hasNews) return null;
  window.hasNews = false;
  return window.id;
}
