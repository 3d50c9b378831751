// What the families ask of a model's parts.
import type { DeviceCode, PanelModel, PanelPart } from '../../base/model.ts';
import { bySeq } from '../../layout/placement.ts';

const DIN_DEVICES: readonly DeviceCode[] = ['mcb', 'rcbo', 'rccb', 'fuse', 'spd'];

export const isDin = (part: PanelPart) => DIN_DEVICES.includes(part.device);

export const isAcb = (part: PanelPart) => part.device === 'acb';

/** The parts that the engine draws: all but spare ways. */
export const drawnParts = (model: PanelModel) => model.parts.filter((part) => part.role !== 'space');

/** All but the main incomer, in the order of the offer. A second incomer is among them. */
export function outgoingParts(model: PanelModel): PanelPart[] {
  return drawnParts(model)
    .filter((part) => part.key !== model.incomer?.key)
    .sort(bySeq);
}

/** Whether the metering needs current transformers. Phase lamps alone do not. */
export const hasCT = ({ metering }: PanelModel) => metering.ct || metering.digital || metering.analog;
