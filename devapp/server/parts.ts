// What the server knows of a part of the 3D: its numbers in the pricing system, how it is measured, its datasheet.
// Customers learn neither codes nor suppliers.
import type { Layout3dActions, PartInfo, PartMeasure } from '../../viewer/layout3d/actions.ts';
import { type Part, partsOf } from '../sample/index.ts';
import { exportedPanel } from './exports.ts';
import { type Context, refuse, type Service } from './types.ts';

export function partOf(ctx: Context, exportId: number, node: string): Part | undefined {
  const panel = exportedPanel(ctx, exportId);
  return panel && partsOf(panel).find(({ id }) => id === node);
}

const gone = () => refuse('not_found', 'This part is not in the 3D.', 'هذه القطعة ليست في النموذج.');

/** Copper is sold by weight, rails and ducts in rods of 2 m. */
function measureOf({ kind, source }: Part): PartMeasure | undefined {
  if (source.is === 'bar')
    return { kind: 'copper', unit: 'piece', density: 8.96, w_mm: source.bar.width, t_mm: source.bar.thick };
  return kind === 'rail' || kind === 'duct' ? { kind, unit: 'rod_2m', rod_m: 2 } : undefined;
}

/** The inside radius of a bend and half the bar, in thicknesses. */
const BEND = 1.6;

/**
 * How long a copper bar is before it is bent, mm: its legs less what each round corner saves. Only the newest run of the
 * 3D export measures that; for older ones the page works it out by itself.
 */
function lengthOf({ source }: Part, exportId: number): number | undefined {
  if (source.is !== 'bar' || exportId < 52_080) return undefined;
  const { points, thick } = source.bar;
  const legs = points
    .slice(1)
    .map((point, i) => Math.hypot(...point.map((at, axis) => at - points[i][axis])));
  const corners = points.length - 2;
  return legs.reduce((sum, leg) => sum + leg) - corners * (2 - Math.PI / 2) * BEND * thick;
}

/** The pricing system knows everything but plates and doors, which the workshop cuts itself. */
const coded = ({ kind }: Part) => !['plate', 'door'].includes(kind);

/** The same number for the same part number. */
const codeOf = (partNumber: string) =>
  String(10_000 + ([...partNumber].reduce((sum, sign) => sum * 31 + sign.charCodeAt(0), 7) % 89_999));

function priced(part: Part, partNumber: string): PartInfo {
  const { source } = part;
  const found = coded(part);
  return {
    part_no: partNumber,
    ...(found && { item_code: codeOf(partNumber), supplier: 'Gulf Switchgear Trading' }),
    found,
    description: source.is === 'device' ? source.device.desc : part.desc,
    measure: measureOf(part),
  };
}

const sheetOf = (partNumber: string) => !/^(CU|QR|QD|EF)-/.test(partNumber);

/** The first question finds the archive busy. In place of a datasheet the drawing set opens at the part's number. */
export function openDatasheet(ctx: Context, partNumber: string): { busy?: true; none?: true } {
  const archive = ctx.room.part('datasheet archive', () => ({ asked: 0 }));
  if (archive.asked++ === 0) return { busy: true };
  if (!sheetOf(partNumber)) return { none: true };
  // The answer does not wait until the person comes back.
  void ctx.device.openScreen({ screen: 'submittal', query: { find: partNumber } });
  return {};
}

export const actions: Service<
  Pick<Layout3dActions, 'l3d_part' | 'l3d_datasheet' | 'l3d_amps' | 'busbar_bend'>
> = {
  l3d_part({ export_id, node }, ctx) {
    const part = partOf(ctx, export_id, node);
    if (!part) return gone();
    const length_mm = lengthOf(part, export_id);
    if (ctx.person.staff) return { parts: part.partNumbers.map((number) => priced(part, number)), length_mm };
    return {
      parts: part.partNumbers.map((number, i) => ({
        i,
        part_no: number,
        description: part.desc,
        ...(sheetOf(number) && { datasheet: true, url: `datasheets/${number}.pdf` }),
      })),
      measure: measureOf(part),
      length_mm,
    };
  },

  l3d_datasheet({ export_id, node, pi = '0' }, ctx) {
    const number = partOf(ctx, export_id, node)?.partNumbers[Number(pi)];
    return number === undefined ? gone() : openDatasheet(ctx, number);
  },

  /** Breakers are labelled with their poles, as the single line diagram has them. */
  l3d_amps({ export_id }, ctx) {
    const panel = exportedPanel(ctx, export_id);
    if (!panel) return gone();
    const breakers = panel.devices.filter(({ look }) =>
      ['acb', 'mccb', 'mcb', 'motorbreaker'].includes(look),
    );
    const items = breakers.map(({ id, look, poles, amps }) => [
      id,
      look === 'mcb' ? { t: `${poles}×${amps} A` } : { a: amps },
    ]);
    // The single line diagram of the others is still being read.
    return { items: Object.fromEntries(items), partial: panel.feeders.length === 0 };
  },

  busbar_bend: () =>
    refuse(
      'no_screen',
      'The bending card is not part of this app yet.',
      'بطاقة الثني ليست في هذا التطبيق بعد.',
    ),
};
