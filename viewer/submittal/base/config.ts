// The app's configuration, read leniently.
import type { InitConfig } from '../../bridge/contract.ts';
import { noRights, type Rights, type SubmittalConfig } from '../state.ts';

/** A configuration as it arrives: any field may be missing, and `can` may lack rights. */
export type GivenConfig = InitConfig &
  Partial<Omit<SubmittalConfig, 'can'>> & { can?: Partial<Rights> | null };

/** Rights as true and false. What is not granted is refused. */
function rights(can: GivenConfig['can']): Rights {
  const all = noRights();
  for (const right of Object.keys(all) as (keyof Rights)[]) all[right] = !!can?.[right];
  return all;
}

/** The configuration that the screen works by. Without an app the page's address says what to show. */
export function normCfg(given: GivenConfig, search = location.search): SubmittalConfig {
  return given.dev ? fromAddress(given, new URLSearchParams(search)) : { ...given, can: rights(given.can) };
}

function fromAddress(given: GivenConfig, query: URLSearchParams): SubmittalConfig {
  const mode = query.get('mode') || given.mode || 'staff';
  const kind = (query.get('kind') || given.kind || 'SUBMITTAL').toUpperCase();
  const docUrl = query.get('doc') || given.docUrl || '';
  const wpid = query.get('wpid');
  return {
    mode,
    kind,
    lang: query.get('lang') || given.lang || 'en',
    theme: query.get('theme') || given.theme || 'light',
    docUrl,
    docKey: docUrl,
    name: query.get('name') || docUrl.split('?')[0].split('/').at(-1) || 'document.pdf',
    title: query.get('title') ?? '',
    author: query.get('author') || 'Developer',
    status: query.get('status') ?? '',
    can: rights(Object.fromEntries(granted(kind, mode).map((right) => [right, true]))),
    wired:
      mode !== 'guest' && wpid
        ? { project_id: wpid, archiver_id: query.get('aid') || 0, canOpen: true }
        : null,
  };
}

function granted(kind: string, mode: string): (keyof Rights)[] {
  if (kind === 'ASBUILT') return ['share'];
  return mode === 'guest' ? ['markup', 'approve', 'decline', 'share'] : ['markup', 'save', 'rework', 'share'];
}

/** The name of the document for people; '' when it has none. */
export const titleOf = ({ title, name }: Pick<SubmittalConfig, 'title' | 'name'>): string =>
  title || name || '';

/** The page to open at, from 1; 0 = the first. */
export const startPageOf = ({ startPage }: Pick<SubmittalConfig, 'startPage'>): number =>
  Math.max(0, Number.parseInt(String(startPage), 10) || 0);
