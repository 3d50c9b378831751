// Orvel's two formulas for the box that a panel requires: of a Form 2 SMDB, and of a compact MDB.
import { sumOf } from '../../v3d/pieces/lists.ts';
import type {
  CompactInputs,
  Formula,
  FormulaBreaker,
  FormulaInputs,
  FormulaTerm,
  SmdbInputs,
} from './view-model.ts';

/** An unknown current is at most nothing, and so falls into the last band of every table. */
export const atMost = (amperes: number | null | undefined, limit: number) =>
  amperes != null && amperes <= limit;

/** From so many small feeders on, `crowded` is the side space in place of `min_width`. */
const CROWDED_FROM = 16;

const SMDB_BANDS = [
  { upTo: 100, min_height: 100, min_width: 150, crowded: 200, ct: 120, between: 60 },
  { upTo: 160, min_height: 120, min_width: 150, crowded: 200, ct: 120, between: 60 },
  { upTo: 250, min_height: 150, min_width: 200, crowded: 200, ct: 120, between: 90 },
  { upTo: 400, min_height: 200, min_width: 200, crowded: 250, ct: 150, between: 90 },
];
const SMDB_LAST_BAND = { min_height: 300, min_width: 200, crowded: 200, ct: 150, between: 90 };

/** The spaces that an SMDB gets for its incomer's current and its number of small feeders. */
export function smdbConstants(a: number | null | undefined, feeders: number, needCT: boolean) {
  const band = SMDB_BANDS.find(({ upTo }) => atMost(a, upTo));
  const { min_height, min_width, crowded, ct, between } = band ?? SMDB_LAST_BAND;
  return {
    min_height,
    min_width: feeders >= CROWDED_FROM ? crowded : min_width,
    ct: needCT ? ct : 0,
    between,
    band: band ? `≤ ${band.upTo} A` : '> 400 A',
  };
}

/** A compact MDB has the SMDB's spaces, but none lower than those for 160 A. */
export function compactConstants(a: number | null, needCT: boolean) {
  const { min_height, ct } = smdbConstants(atMost(a, 160) ? 160 : a, 0, needCT);
  return { min_height, ct_add: ct };
}

const COMPACT_SAFETY = 300;

const half = (length: number) => Math.trunc(length / 2);

const unlessZero = (term: FormulaTerm) => (term.v ? [term] : []);

/** The terms that both formulas begin with. */
function breakerTerms({ incomer, feeder_used }: FormulaInputs) {
  const lineOf = ({ tag }: FormulaBreaker) => (tag === undefined ? {} : { line: tag });
  return {
    across: [
      { k: 'incomer_w', v: incomer.w, ...lineOf(incomer) },
      { k: 'feeder_h2', v: 2 * feeder_used.h, ...lineOf(feeder_used), x: feeder_used.h },
    ],
    down: [
      { k: 'incomer_h', v: incomer.h, ...lineOf(incomer) },
      { k: 'incomer_half', v: half(incomer.h) },
    ],
  };
}

function formulaOf(wseg: FormulaTerm[], hseg: FormulaTerm[]): Formula {
  return { W: sumOf(wseg, ({ v }) => v), H: sumOf(hseg, ({ v }) => v), wseg, hseg };
}

export function smdbFormula(inputs: SmdbInputs): Formula {
  const { across, down } = breakerTerms(inputs);
  return formulaOf(
    [
      ...across,
      { k: 'min_width', v: inputs.min_width },
      { k: 'between', v: inputs.between },
      ...unlessZero({ k: 'big_w', v: inputs.AdditionalPanelWidth }),
    ],
    [
      ...down,
      { k: 'feeders_half', v: half(inputs.FeedersHeight), x: inputs.FeedersHeight, n: inputs.feederscount },
      { k: 'min_height', v: inputs.min_height },
      ...unlessZero({ k: 'ct', v: inputs.min_ct_add }),
      ...unlessZero({ k: 'big_h', v: inputs.AdditionalPanelHeight, n: inputs.AdditionalFeedersCount }),
    ],
  );
}

export function compactFormula(inputs: CompactInputs): Formula {
  const { across, down } = breakerTerms(inputs);
  return formulaOf(
    [...across, { k: 'safety', v: COMPACT_SAFETY }],
    [
      ...down,
      { k: 'min_height', v: inputs.min_height },
      { k: 'feeders_half', v: half(inputs.FeedersHeight), x: inputs.FeedersHeight },
      ...unlessZero({ k: 'ct', v: inputs.ct_add }),
    ],
  );
}
