// A formula as a file must spell it, which is not quite how people type it.
import { parseStructRef, stringifyStructRef, tokenize } from '@borgar/fx/xlsx';
import { piecesOf } from '../../formulas/references.ts';
import { words } from './schema.ts';

/** The functions that came after the first edition of the standard. Without their prefix they give #NAME?. */
const NEWER = new Set(
  words(`ACOT ACOTH AGGREGATE ANCHORARRAY ARABIC ARRAYTOTEXT BASE BETA.DIST BETA.INV BINOM.DIST BINOM.DIST.RANGE
  BINOM.INV BITAND BITLSHIFT BITOR BITRSHIFT BITXOR BYCOL BYROW CEILING.MATH CEILING.PRECISE CHISQ.DIST CHISQ.DIST.RT
  CHISQ.INV CHISQ.INV.RT CHISQ.TEST CHOOSECOLS CHOOSEROWS COMBINA CONCAT CONFIDENCE.NORM CONFIDENCE.T COT COTH
  COVARIANCE.P COVARIANCE.S CSC CSCH DAYS DECIMAL DETECTLANGUAGE DROP ENCODEURL ERF.PRECISE ERFC.PRECISE EXPAND
  EXPON.DIST F.DIST F.DIST.RT F.INV F.INV.RT F.TEST FIELDVALUE FILTERXML FLOOR.MATH FLOOR.PRECISE FORECAST.ETS
  FORECAST.ETS.CONFINT FORECAST.ETS.SEASONALITY FORECAST.ETS.STAT FORECAST.LINEAR FORMULATEXT GAMMA GAMMA.DIST GAMMA.INV
  GAMMALN.PRECISE GAUSS GROUPBY HSTACK HYPGEOM.DIST IFNA IFS IMAGE IMCOSH IMCOT IMCSC IMCSCH IMSEC IMSECH IMSINH IMTAN
  ISFORMULA ISOMITTED ISOWEEKNUM LAMBDA LET LOGNORM.DIST LOGNORM.INV MAKEARRAY MAP MAXIFS MINIFS MODE.MULT MODE.SNGL
  MUNIT NEGBINOM.DIST NORM.DIST NORM.INV NORM.S.DIST NORM.S.INV NUMBERVALUE PDURATION PERCENTILE.EXC PERCENTILE.INC
  PERCENTOF PERCENTRANK.EXC PERCENTRANK.INC PERMUTATIONA PHI PIVOTBY POISSON.DIST QUARTILE.EXC QUARTILE.INC RANDARRAY
  RANK.AVG RANK.EQ REDUCE REGEXEXTRACT REGEXREPLACE REGEXTEST RRI SCAN SEC SECH SEQUENCE SHEET SHEETS SINGLE SKEW.P SORTBY
  STDEV.P STDEV.S STOCKHISTORY SWITCH T.DIST T.DIST.2T T.DIST.RT T.INV T.INV.2T T.TEST TAKE TEXTAFTER TEXTBEFORE
  TEXTJOIN TEXTSPLIT TOCOL TOROW TRANSLATE TRIMRANGE UNICHAR UNICODE UNIQUE VALUETOTEXT VAR.P VAR.S VSTACK WEBSERVICE
  WEIBULL.DIST WRAPCOLS WRAPROWS XLOOKUP XMATCH XOR Z.TEST`),
);
/**
 * These two carry a second prefix, so they stay out of `NEWER`, which `prefixOf` asks first.
 */
const NEWER_FOR_SHEETS = new Set(['FILTER', 'SORT']);

/**
 * Expects the name in upper case, as both callers give it. XLOOKUP gives "_xlfn.", SORT gives
 * "_xlfn._xlws." and SUM gives an empty string, which `isPlain` takes to mean that nothing has to
 * change.
 */
const prefixOf = (name: string) =>
  NEWER.has(name) || name.startsWith('ORG.') ? '_xlfn.' : NEWER_FOR_SHEETS.has(name) ? '_xlfn._xlws.' : '';

type Token = { type: string; value: string };

/** The names that LET and LAMBDA bring in, in upper case. */
function parametersOf(all: Token[]): Set<string> {
  // Without the blank tokens, `i - 1` and `i + 1` are the true neighbours, even in "LET( x , 1, x
  // )".
  const tokens = all.filter(({ value }) => value.trim());
  const parameters = new Set<string>();
  // The open brackets, innermost last, each with the function before it and the number of commas
  // passed. Braces count too, or the commas of an array such as {1,2} would move the argument of
  // the call around it.
  const calls: { name: string; argument: number }[] = [];
  tokens.forEach(({ type, value }, i) => {
    const call = calls.at(-1);
    if (value === '(' || value === '{') calls.push({ name: tokens[i - 1]?.value.toUpperCase(), argument: 0 });
    else if (value === ')' || value === '}') calls.pop();
    else if (value === ',' && call) call.argument++;
    else if (type === 'range_named' && tokens[i + 1]?.value === ',' && !value.startsWith('_xl'))
      if (call?.name === 'LAMBDA' || (call?.name === 'LET' && call.argument % 2 === 0))
        parameters.add(value.toUpperCase());
  });
  // In LET(x,rate,x+1) the name x is argument 0 and is taken. The name rate is followed by a comma
  // as well, but is argument 1, a value. The last argument has no comma after it, so a result is
  // never taken for a parameter.
  return parameters;
}

/** A file knows no "@" in a table's reference, and always names the table. */
function tableReference(text: string, table: string | undefined): string {
  const reference = /^\[|\[\s*@/.test(text) ? parseStructRef(text) : undefined;
  return reference
    ? stringifyStructRef({ ...reference, table: reference.table || table }, { thisRow: true })
    : text;
}

/**
 * Spares most of the work for a formula that needs no respelling. LET and LAMBDA are in `NEWER`,
 * so a formula with parameters never passes as plain. An error value such as #N/A fails the test
 * for its "#", but comes out of the longer way unchanged.
 */
const isPlain = (formula: string) =>
  !/[@#[]/.test(formula) &&
  piecesOf(formula).every(
    ({ kind, start, end }) => kind !== 'function' || !prefixOf(formula.slice(start, end).toUpperCase()),
  );

/** Without its "=". `table` is the name of the table that the formula stands in. */
export function formulaOut(typed: string, table?: string): string {
  const formula = typed.replace(/^=/, '');
  if (isPlain(formula)) return formula;
  const tokens = tokenize(formula);
  // Found before any token is spelled, since a parameter needs its prefix wherever it stands, not
  // just where it is declared.
  const parameters = parametersOf(tokens);
  // The order of the tests matters: a parameter may be called like a function, and must then get
  // "_xlpm." and no function prefix. LET(f,LAMBDA(x,x+1),f(2)) becomes
  // _xlfn.LET(_xlpm.f,_xlfn.LAMBDA(_xlpm.x,_xlpm.x+1),_xlpm.f(2)). A spill reference takes two
  // tokens: A1 opens the call and "#" closes it, which gives _xlfn.ANCHORARRAY(A1).
  const spell = ({ type, value }: Token, i: number) => {
    const name = value.toUpperCase();
    if ((type === 'range_named' || type === 'func') && parameters.has(name)) return `_xlpm.${value}`;
    if (type === 'func') return prefixOf(name) + value;
    if (type === 'structured') return tableReference(value, table);
    if (tokens[i + 1]?.value === '#') return `_xlfn.ANCHORARRAY(${value}`;
    if (value === '#') return ')';
    // In a file a formula takes one value of a range anyway.
    return value === '@' ? '' : value;
  };
  return tokens.map(spell).join('');
}

/** `newName` answers nothing for a column that keeps its name. */
export function renameColumns(
  formula: string,
  newName: (table: string, column: string) => string | undefined,
): string {
  if (!formula.includes('[')) return formula;
  // Goes from the last piece to the first, because the offsets are those of the original formula:
  // a replacement of another length moves only the text behind it, which is done by then.
  return piecesOf(formula).reduceRight((text, { kind, body, end }) => {
    const reference = kind === 'table' ? parseStructRef(formula.slice(body, end)) : undefined;
    const columns = reference?.columns?.map((column) => newName(reference.table ?? '', column) ?? column);
    // A reference with no renamed column keeps its exact spelling instead of being printed anew.
    if (!columns || columns.every((column, i) => column === reference!.columns![i])) return text;
    return (
      text.slice(0, body) + stringifyStructRef({ ...reference, columns }, { thisRow: true }) + text.slice(end)
    );
  }, formula);
}
