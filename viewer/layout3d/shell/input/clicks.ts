// Every tap on a button of the page. The nearest `data-` attribute around the tap, in this order, says what it does.
import { chooseExport, choosePanel } from '../../exports/choose.ts';
import { exportDeeds } from '../../exports/deeds.ts';
import { stageDeeds } from '../../stage/deeds.ts';
import { copyText } from '../copy.ts';

type Deed = (value: string, button: HTMLElement) => void;

const DEEDS = { ...exportDeeds, ...stageDeeds };

const ATTRIBUTES: readonly [name: string, deed: Deed][] = [
  ['panel', (id) => choosePanel(Number(id))],
  ['task', (id) => chooseExport(Number(id))],
  ['pn', (number) => void copyText(number)],
  [
    'act',
    (act, button) => {
      if (Object.hasOwn(DEEDS, act)) DEEDS[act](button);
    },
  ],
];

/** The page's one click handler. */
export function onClick({ target }: MouseEvent): void {
  for (const [name, deed] of ATTRIBUTES) {
    const button = (target as Element).closest<HTMLElement>(`[data-${name}]`);
    if (!button) continue;
    deed(button.dataset[name]!, button);
    return;
  }
}
