// Runs a family's layout and marks the result as what it is: an approximation from Varo 3D's published sizes.
import type { LayoutNote, LayoutResult } from '../base/layout.ts';
import type { PanelModel } from '../base/model.ts';
import type { Rules } from '../base/rules.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import { r2 } from '../base/values.ts';
import { note } from '../layout/placement.ts';
import { build, V3 } from './data/file.ts';
import type { Family } from './family.ts';
import { layMcc } from './mcc/layout.ts';
import { layMdb } from './mdb/layout.ts';
import { layMpanel } from './metered/layout.ts';
import { ductSyms } from './pieces/ducts.ts';
import { layoutSmdb } from './smdb/layout.ts';

const LABEL = "Approximate — not Varo 3D's placement";
const LABEL_AR = 'تقريبي — ليس توزيع Varo 3D';

type FamilyLayout = (model: PanelModel, rules: Rules, lib: SymbolLibrary) => LayoutResult;

const LAYOUTS: Record<Family, FamilyLayout> = {
  mcc1box: layMcc,
  smdbA: (...inputs) => layoutSmdb(...inputs, 'A'),
  smdbB: (...inputs) => layoutSmdb(...inputs, 'B'),
  smdbC: (...inputs) => layoutSmdb(...inputs, 'C'),
  mpanel: layMpanel,
  mdbF2: layMdb,
};

function engineNotes(): LayoutNote[] {
  const built = build() && ` (${build()})`;
  const approximate = note(
    'v3d_approx',
    `New 2D (Varo 3D style): an approximate layout from Varo 3D's published sizes${built} — not Varo 3D's placement.`,
    `الرسم الجديد (أسلوب Varo 3D): توزيع تقريبي من المقاسات التي ينشرها Varo 3D${built} — وليس توزيع Varo 3D نفسه.`,
  );
  const noData = note(
    'v3d_nodata',
    'The Varo 3D data could not be loaded — the device sizes come from the current rules.',
    'تعذّر تحميل بيانات Varo 3D — مقاسات الأجهزة من القواعد الحالية.',
  );
  return V3.data ? [approximate] : [approximate, noData];
}

/** At its full size the label is about 700 long: over a narrow box it would run off the sheet. */
const labelSize = (viewW: number) => (viewW >= 600 ? 18 : r2((18 * viewW) / 700));

/** Writes the warning above both views, so that every sheet carries it. */
function label({ views }: LayoutResult): void {
  const v = `${LABEL}${build() && ` · rules ${build()}`} | ${LABEL_AR}`;
  for (const view of [views.inside, views.front])
    view.extra.push({
      t: 'text',
      x: 0,
      y: -40,
      s: labelSize(view.w),
      v,
      anchor: 'start',
      b: 1,
      rot: 0,
      c: '#b06000',
      g: 'v3d:label',
    });
}

/** Lays out a panel of the family that `familyFor` named. The library gains the symbols of its ducts. */
export function layout(model: PanelModel, rules: Rules, lib: SymbolLibrary, family: Family): LayoutResult {
  const result = LAYOUTS[family](model, rules, lib);
  result.mode = '';
  result.engine = 'new';
  result.v3d = Object.assign(result.v3d!, { family, build: build() });
  result.notes.unshift(...engineNotes());
  label(result);
  ductSyms(result, lib);
  return result;
}
