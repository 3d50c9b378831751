// Every tap on a button of the page. The nearest `data-` attribute around the tap, in this order, says what it does.

import { captureDeeds } from '../../capture/deeds.ts';
import { chooseExport, choosePanel } from '../../exports/choose.ts';
import { exportDeeds } from '../../exports/deeds.ts';
import { partDeeds } from '../../parts/deeds.ts';
import { pickFound } from '../../parts/focus.ts';
import { stageDeeds } from '../../stage/deeds.ts';
import { setGroup } from '../../stage/shown.ts';
import { setView } from '../../stage/views.ts';
import { type GroupKey, S } from '../../state.ts';
import { copyText } from '../copy.ts';

type Deed = (value: string, button: HTMLElement) => void;

/**
 * Where two tables share a name, the later spread wins, so a `data-act` name must be unique across
 * all four.
 */
const DEEDS = { ...exportDeeds, ...stageDeeds, ...partDeeds, ...captureDeeds };

const ATTRIBUTES: readonly [name: string, deed: Deed][] = [
  ['panel', (id) => choosePanel(Number(id))],
  ['view', setView],
  ['obj', pickFound],
  ['grp', (key) => setGroup(key as GroupKey, S.groups[key as GroupKey] === false)],
  ['task', (id) => chooseExport(Number(id))],
  ['pn', (number) => void copyText(number)],
  [
    'act',
    (act, button) => {
      // The own-property check keeps inherited names such as `toString` from being called; an
      // unknown act does nothing.
      if (Object.hasOwn(DEEDS, act)) DEEDS[act](button);
    },
  ],
];

/** The page's one click handler. */
export function onClick({ target }: MouseEvent): void {
  // The order of the list beats nesting: for a `data-act` button inside a `data-obj` element,
  // `obj` is tried first, so `pickFound` runs and the button's own act does not.
  for (const [name, deed] of ATTRIBUTES) {
    const button = (target as Element).closest<HTMLElement>(`[data-${name}]`);
    if (!button) continue;
    deed(button.dataset[name]!, button);
    return;
  }
}
