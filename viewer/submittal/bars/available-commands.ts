// Which commands the action bar and the menu offer, by rights and by what was already decided.
import type { Rights } from '../state.ts';

export type Act = 'markup' | 'decline' | 'approve' | 'reject' | 'rework' | 'save' | 'whatsapp' | 'share';

export interface Offering {
  can: Rights;
  /** Approved or declined on this screen. */
  decided: boolean;
  /** This user may write the marks into the submittal. */
  canSave: boolean;
}

/** The decisions that can be taken now. While there is one, sharing is in the menu. */
const primary = ({ can, decided, canSave }: Offering): Act[] => [
  ...(can.decline && !decided ? (['decline'] as const) : []),
  ...(can.approve && !decided ? (['approve'] as const) : []),
  ...(can.reject ? (['reject'] as const) : []),
  ...(can.rework ? (['rework'] as const) : []),
  ...(canSave ? (['save'] as const) : []),
];

const primaryCount = (offering: Offering): number => primary(offering).length;

/** Share and WhatsApp stand in the action bar, not in the menu. */
const shareInFooter = (offering: Offering): boolean => offering.can.share && primaryCount(offering) === 0;

/** The buttons of the action bar in their order. */
export function actsOf(offering: Offering): Act[] {
  const { can, decided } = offering;
  const marks = can.markup && !(decided && !can.rework && !can.reject && !can.save);
  const sends = shareInFooter(offering);
  return [
    ...(marks ? (['markup'] as const) : []),
    ...primary(offering),
    ...(sends && can.whatsapp ? (['whatsapp'] as const) : []),
    ...(sends ? (['share'] as const) : []),
  ];
}

export type MenuEntry =
  'share' | 'whatsapp' | 'open' | 'page' | 'fit' | 'rotl' | 'rotr' | 'links' | 'info' | 'marks' | 'clear';

/** The entries of the overflow menu in their order. */
export function menuOf(offering: Offering, hasMarks: boolean): MenuEntry[] {
  const { can } = offering;
  const shown: [MenuEntry, boolean][] = [
    ['share', can.share && !shareInFooter(offering)],
    ['whatsapp', can.whatsapp && !shareInFooter(offering)],
    ['open', can.open],
    ['page', true],
    ['fit', true],
    ['rotl', true],
    ['rotr', true],
    ['links', true],
    ['info', can.info],
    ['marks', can.markup],
    ['clear', can.markup && hasMarks],
  ];
  return shown.flatMap(([entry, is]) => (is ? [entry] : []));
}
