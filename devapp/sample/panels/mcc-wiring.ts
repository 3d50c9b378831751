import type { WiringSheet } from '../description.ts';

export const mccSheets = (_loc: string): WiringSheet[] => [];
