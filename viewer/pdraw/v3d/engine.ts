// The V3D-style engine as one object: it draws the panel families that Varo 3D builds, from the sizes that it publishes.
//
//   dispatch.ts, family.ts       which family a panel belongs to, and the call of its layout
//   mdb/ metered/ smdb/ mcc/     the families
//   sizes/                       breaker sizes of the SMDB and the metered panel
//   pieces/                      what the families share: boxes, plates, placements, ducts, notes
//   data/                        the data file and its readers
import { build, setData, V3 } from './data/file.ts';
import { layout } from './dispatch.ts';
import { familyFor, smdbPattern } from './family.ts';
import { mdbLineup } from './mdb/lineup.ts';
import { mpRows } from './metered/rows.ts';
import { mpTerms } from './metered/terms.ts';
import { cableMm2PerPhase, smdbStubsBuilt } from './smdb/cable.ts';

export const v3d = Object.assign(V3, {
  version: '1',
  setData,
  build,
  familyFor,
  smdbPattern,
  layout,
  cableMm2PerPhase,
  smdbStubsBuilt,
  mpTerms,
  mpRows,
  mdbLineup,
});
