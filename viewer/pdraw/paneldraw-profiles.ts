// The script of the layout profiles: registers them, and publishes their pieces on VaroPanelDraw.

import { bcRoute } from './profiles/bars/coupler-route.ts';
import { phBusW, phLinkW, phOn, phPhases } from './profiles/bars/phase-links.ts';
import {
  dinLightStarter,
  dinMotorStarter,
  dinOnly,
  dinPowerContactors,
  dinWallOnly,
} from './profiles/din/content.ts';
import { dinControls } from './profiles/din/controls.ts';
import { DIN_DEFAULTS } from './profiles/din/defaults.ts';
import { layoutDIN } from './profiles/din/layout.ts';
import { dinMerge } from './profiles/din/merge.ts';
import { DOOR_DEFAULTS } from './profiles/door/defaults.ts';
import { doorLeaves } from './profiles/door/furniture.ts';
import { doorItems } from './profiles/door/items.ts';
import { MCC_DOOR, mccFront } from './profiles/door/mcc-front.ts';
import { starterDoor } from './profiles/door/starter-door.ts';
import { doorSym } from './profiles/door/symbols.ts';
import { wallFront } from './profiles/door/wall-front.ts';
import { F4_DEFAULTS } from './profiles/form4/constants.ts';
import { layoutF4 } from './profiles/form4/profile.ts';
import { f4 } from './profiles/form4/steps.ts';
import { layoutGENERIC } from './profiles/generic.ts';
import { layoutMCC2 } from './profiles/mcc/layout.ts';
import { layoutMDB2 } from './profiles/mdb/layout.ts';
import { mdb2Lineup } from './profiles/mdb/lineup.ts';
import { registerProfiles } from './profiles/register.ts';
import { smdbMode, smdbTwin } from './profiles/smdb/profile.ts';
import { layoutSMDBtwin } from './profiles/smdb/twin.ts';
import { layoutSMDBvaro3d } from './profiles/smdb/varo3d.ts';

/**
 * Read from `window`, where the engine's last statement puts it, so this script has to run after
 * the engine's.
 */
const PD = window.VaroPanelDraw;
// Testing `PD` alone would not do: the editor's script can publish the namespace without the
// engine, and then `profiles` and `_int` are absent. Throwing here, before anything is registered
// or assigned, leaves the namespace as it was.
if (!PD?.profiles || !PD._int) throw new Error('paneldraw-profiles needs paneldraw loaded first');

registerProfiles();

// Adds to the existing object, so the engine's members stay. The shorthand makes each import's
// name the public name: renaming an import here renames the member for its callers.
Object.assign(PD, {
  bcRoute,
  F4_DEFAULTS,
  f4,
  layoutF4,
  DOOR_DEFAULTS,
  doorLeaves,
  doorItems,
  doorSym,
  wallFront,
  smdbMode,
  smdbTwin,
  layoutSMDBvaro3d,
  layoutSMDBtwin,
  layoutMCC2,
  starterDoor,
  mccFront,
  MCC_DOOR,
  DIN_DEFAULTS,
  layoutDIN,
  layoutMDB2,
  mdb2Lineup,
  layoutGENERIC,
});
// Published under shorter names than the imports have, so `phBusW` is reached as `mdbPhase.busW`.
// The assignment replaces a whole earlier `mdbPhase`.
PD.mdbPhase = { on: phOn, busW: phBusW, linkW: phLinkW, phases: phPhases };
// Groups the DIN helpers without their prefix, while `DIN_DEFAULTS` and `layoutDIN` stay directly
// on the namespace.
PD.din = {
  lightStarter: dinLightStarter,
  motorStarter: dinMotorStarter,
  only: dinOnly,
  wallOnly: dinWallOnly,
  powerContactors: dinPowerContactors,
  controls: dinControls,
  merge: dinMerge,
};
