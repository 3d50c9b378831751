import type { Box, Device, Look, PartType } from '../../description.ts';
import { Solid } from '../solid.ts';
import * as door from './door.ts';
import * as power from './power.ts';
import * as rail from './rail.ts';

/** An LED light with its switch, screwed to the plate. */
function light({ w, h, d }: PartType): Solid {
  const solid = new Solid();
  solid.block('lightGrey', 0, 0, 0, w, h, d * 0.5, 2);
  solid.block('white', 24, 4, d * 0.5, w - 60, h - 8, d * 0.5, 5);
  solid.block('black', w - 26, h / 2 - 8, d * 0.5, 14, 16, 5, 1.5);
  return solid;
}

const DRAW: Record<Exclude<Look, 'ct' | 'ring' | 'holder'>, (type: PartType) => Solid> = {
  acb: power.airBreaker,
  mccb: power.caseBreaker,
  mcb: rail.miniBreaker,
  motorbreaker: rail.motorBreaker,
  contactor: rail.contactor,
  relay: rail.relay,
  module: rail.electronics,
  psu: rail.powerSupply,
  fuse: rail.fuseSwitch,
  spd: rail.surgeArrester,
  terminals: rail.terminals,
  socket: rail.socket,
  heater: rail.heater,
  thermostat: rail.thermostat,
  light,
  lamp: door.lamp,
  button: door.button,
  selector: door.selector,
  estop: door.emergencyStop,
  handle: door.rotaryHandle,
  meter: door.meter,
  fan: door.fan,
};

/**
 * A device from the lower left corner of its back, or of the door's outside for a device in a door. `bars` are the
 * boxes of the copper bars that run through it.
 */
export function drawDevice(device: Device, box: Box, bars: readonly Box[]): Solid {
  if (device.look === 'holder') return power.barHolder(device, box, bars);
  if (device.look === 'ct' || device.look === 'ring') return power.transformer(device, box, bars);
  return DRAW[device.look](device);
}
