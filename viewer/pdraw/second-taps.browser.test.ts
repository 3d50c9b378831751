/*
 * Hands the shared second-tap test one walk over panel SMDB-1 in two forms, for a tablet and for a
 * phone.
 */
import { testSecondTaps, type Walk } from '../../devapp/testing/second-taps.ts';

/**
 * Both forms are spread from this object, so a change here reaches the two of them. The `\b` in
 * `repeats` ends the name: "=next" and "=nextnd" match, but a longer name that merely starts with
 * one of them does not.
 */
const panel: Walk = {
  ready: '.pdr-bar',
  query: { panel: 'SMDB-1' },
  skips: /^#\. /,
  repeats: /=(undo|redo|zin|zout|next|nextnd|prev|rot90|rotm90|fwd|back)\b/,
};

testSecondTaps('pdraw', {
  tablet: { ...panel, size: 'tablet' },
  phone: { ...panel, byHand: true },
});
