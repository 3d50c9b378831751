// What Orvel's explanation tells of its one-box MCC sizer.

import { listOf, textOf } from '../../../kit/json-values.ts';
import { int, isObj, num } from '../../base/values.ts';
import { recordOf } from './fields.ts';
import type { MccRule } from './view-model.ts';

/** Null when the MCC terms say nothing of the sizer. */
export function mccRuleOf(terms: unknown): MccRule | null {
  if (!isObj(terms)) return null;
  if (terms.sizer == null && !Object.keys(terms).some((key) => key.startsWith('new_rule_'))) return null;
  return {
    sizer: textOf(terms.sizer).trim().toUpperCase(),
    box: textOf(terms.new_rule_box).trim(),
    twin: textOf(terms.new_rule_twin).trim(),
    need: num(terms.new_rule_height_needed),
    face: num(terms.new_rule_face_height),
    rails: Object.entries(recordOf(terms.new_rule_rails))
      .map(([k, count]) => ({ k, n: int(count) }))
      .filter(({ n }) => n > 0),
    flags: listOf(terms.new_rule_flags)
      .map(textOf)
      .filter((flag) => flag.trim()),
  };
}
