import type { WiringSheet } from '../description.ts';

export const mdbSheets: WiringSheet[] = [];
