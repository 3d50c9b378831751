// The request that asks how a panel's enclosure was sized.
import type { ExplainAnswer } from '../base/explanation.ts';
import type { ApiResult, Host } from '../base/host.ts';
import { int } from '../base/values.ts';
import { vkParse } from '../model/variants.ts';

/** An empty or malformed variant key asks for the panel as priced. */
export function explainUrl(orvelId: unknown, variantKey?: unknown): string {
  const { material, ids } = vkParse(variantKey);
  const transformation = encodeURIComponent(ids.join(',') || '0');
  return `/paneldraw/explain?orvel_id=${int(orvelId)}&material=${material}&transformation=${transformation}`;
}

export function askExplain(host: Pick<Host, 'api'>, orvelId: unknown, variantKey?: unknown) {
  return host.api(explainUrl(orvelId, variantKey)) as Promise<ApiResult<ExplainAnswer>>;
}
