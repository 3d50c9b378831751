export type RelayStandard = 'IEC' | 'IEEE';

/** NI is also the code of the IEEE Moderately Inverse curve. */
export type CurveCode = 'NI' | 'VI' | 'EI' | 'LTI' | 'DT';

/** IEC 60255-151: t = TMS·K / (M^alpha − 1). */
export const IEC_CURVES: Readonly<Record<Exclude<CurveCode, 'DT'>, { K: number; alpha: number }>> = {
  NI: { K: 0.14, alpha: 0.02 },
  VI: { K: 13.5, alpha: 1.0 },
  EI: { K: 80.0, alpha: 2.0 },
  LTI: { K: 120.0, alpha: 1.0 },
};

/** IEEE C37.112: t = TMS·(A / (M^B − 1) + L). */
export const IEEE_CURVES: Readonly<Record<'NI' | 'VI' | 'EI', { A: number; B: number; L: number }>> = {
  NI: { A: 0.0515, B: 0.02, L: 0.114 },
  VI: { A: 19.61, B: 2.0, L: 0.491 },
  EI: { A: 28.2, B: 2.0, L: 0.1217 },
};

/** The curves that the form offers under each standard, the first one chosen. */
export const CURVE_LISTS: Readonly<Record<RelayStandard, readonly (readonly [CurveCode, string])[]>> = {
  IEC: [
    ['NI', 'Normal Inverse (NI)'],
    ['VI', 'Very Inverse (VI)'],
    ['EI', 'Extremely Inverse (EI)'],
    ['LTI', 'Long Time Inverse (LTI)'],
    ['DT', 'Definite Time (DT)'],
  ],
  IEEE: [
    ['NI', 'Moderately Inverse (MI)'],
    ['VI', 'Very Inverse (VI)'],
    ['EI', 'Extremely Inverse (EI)'],
  ],
};
