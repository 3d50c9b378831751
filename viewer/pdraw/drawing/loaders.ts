// What every drawing needs besides its panel: the symbols with the stored rules, the V3D-style engine's data file, and
// the logo. Each is kept for all windows of the page.
import { recallJson, rememberJson } from '../../kit/storage.ts';
import type { SymbolsAnswer } from '../actions.ts';
import { type ApiResult, type Host, serverRead, unanswered } from '../base/host.ts';
import { defaultLogoUrl } from '../base/scripts.ts';
import { isObj, str } from '../base/values.ts';
import { PD } from '../namespace.ts';

const SYMBOLS_KEPT_MS = 600_000;

/** A flush makes a new record, so that an answer asked for before it is not kept. */
let symbols: { answer?: ApiResult<SymbolsAnswer>; at: number } = { at: 0 };

export function flushSymbols(): void {
  symbols = { at: 0 };
}

/**
 * The symbols answer; by then the V3D data has come too. When nobody knows whether the server has such data, the answer
 * is that failure: the panel would be laid out, and saved, with other sizes. A failure and an empty list are not kept.
 */
export async function loadSymbols(host: Host, force = false): Promise<ApiResult<SymbolsAnswer>> {
  const cache = symbols;
  const kept = !force && Date.now() - cache.at < SYMBOLS_KEPT_MS ? cache.answer : undefined;
  const [answer] = await Promise.all([kept ?? serverRead(host, '/paneldraw/symbols', {}), loadV3d(host)]);
  if (!kept && answer?.ok && answer.symbols?.length) Object.assign(cache, { answer, at: Date.now() });
  return (answer?.ok && v3dFailure) || answer;
}

const V3D_KEY = 'varo_orvel_pdraw_v3d';

const isDataFile = (value: unknown) => isObj(value) && value.schema === 'varo-v3d2d/1';

let v3dLoad: Promise<unknown> | null = null;

/** The engine has no data because its request got no answer. */
let v3dFailure: ApiResult<never> | null = null;

/** The data that the engine holds after the page's one request. When the server has none it draws from default sizes. */
export function loadV3d(host: Host): Promise<unknown> {
  const engine = PD.v3d;
  if (!engine?.setData) return Promise.resolve(null);
  v3dLoad ??= (async () => {
    const stored = engine.data ? null : recallJson(V3D_KEY);
    if (isDataFile(stored)) engine.setData?.(stored);
    const answer = await serverRead(host, '/paneldraw/v3d-data', {
      have: str(engine.data?.build) || undefined,
    });
    v3dFailure = !engine.data && unanswered(answer) ? (answer as ApiResult<never>) : null;
    if (v3dFailure) v3dLoad = null;
    if (answer.ok && isDataFile(answer.data)) {
      engine.setData?.(answer.data);
      rememberJson(V3D_KEY, answer.data);
    }
    return engine.data;
  })().catch(() => {
    v3dLoad = null;
    return engine.data;
  });
  return v3dLoad;
}

/** The logo is a file beside the page, and no drawing waits longer for it. */
const LOGO_LIMIT_MS = 15_000;

let logo: { source: string; picture: Promise<string | null> } | null = null;

/** The title block's logo as a data URL, or null. One that did not load is asked for again next time. */
export function logoData(host: Host): Promise<string | null> {
  const source = host.logo || defaultLogoUrl();
  if (!source) return Promise.resolve(null);
  if (logo?.source !== source) {
    const picture = fetchPicture(source).catch(() => (logo = null));
    logo = { source, picture };
  }
  return logo.picture;
}

async function fetchPicture(source: string): Promise<string> {
  const abort = new AbortController();
  setTimeout(() => abort.abort(), LOGO_LIMIT_MS);
  const response = await fetch(source, { credentials: 'same-origin', signal: abort.signal });
  const blob = await response.blob();
  if (!response.ok || !blob.type.startsWith('image/')) throw new Error('The logo is no picture');
  const image = new Image();
  image.src = await dataUrlOf(blob);
  await image.decode();
  if (!image.naturalWidth || !image.naturalHeight) throw new Error('The logo is empty');
  PD.logoAr = image.naturalWidth / image.naturalHeight;
  return image.src;
}

function dataUrlOf(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = Object.assign(new FileReader(), {
      onload: () => resolve(str(reader.result)),
      onerror: reject,
    });
    reader.readAsDataURL(blob);
  });
}
