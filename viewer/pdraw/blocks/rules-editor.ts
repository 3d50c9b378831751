// The rules tab: the stored overrides of the drawing rules, checked and saved as one JSON text.
import { ltr } from '../../kit/texts.ts';
import { serverWrite } from '../base/host.ts';
import { changeErrText, isArabic } from '../base/texts.ts';
import { isObj, sameJson } from '../base/values.ts';
import { flushSymbols } from '../drawing/loaders.ts';
import { ignoredOverrides, rulesWith } from '../rules/overrides.ts';
import { readLibrary, writeAlone } from './library.ts';
import { elementOf, indented, paintAll } from './painting.ts';
import type { BlockEditor, RulesTab } from './state.ts';

/** The overrides in a text, or what is wrong with it; there is nothing to add for JSON that is no object. */
export function checkRules(text: string): { overrides: object } | { fault: string } {
  try {
    const overrides: unknown = JSON.parse(text.trim() || '{}');
    if (!isObj(overrides)) return { fault: '' };
    rulesWith(overrides);
    const ignored = ignoredOverrides(overrides);
    return ignored.length ? { fault: ignored.join(', ') } : { overrides };
  } catch (failure) {
    return { fault: (failure as Error).message };
  }
}

function say(editor: BlockEditor, tab: RulesTab, text: string, ok: boolean): void {
  tab.message = { text, ok };
  paintAll(editor);
  elementOf(editor, '.pdb-message')?.scrollIntoView({ block: 'nearest' });
}

/** Null when the text is refused, which has then been said. */
function checked(editor: BlockEditor, tab: RulesTab): object | null {
  const result = checkRules(tab.text);
  if ('overrides' in result) return result.overrides;
  const fault = result.fault && `: ${isArabic(editor.host) ? ltr(result.fault) : result.fault}`;
  say(editor, tab, editor.T('Not valid JSON') + fault, false);
  return null;
}

export function typeRules(editor: BlockEditor, text: string): void {
  const tab = editor.rulesTab;
  if (!tab) return;
  tab.text = text;
  // "Valid" and "saved" spoke of another text. A fault stays to be read while it is mended.
  if (!tab.message?.ok) return;
  tab.message = null;
  paintAll(editor);
}

export function validateRules(editor: BlockEditor): void {
  const tab = editor.rulesTab;
  if (tab && checked(editor, tab)) say(editor, tab, editor.T('Valid JSON.'), true);
}

/** Whether the tab shows what is stored now. If not, or when nobody can tell, that is said and nothing may be saved. */
async function isUpToDate(editor: BlockEditor, tab: RulesTab): Promise<boolean> {
  const { T, state } = editor;
  if (!(await readLibrary(editor))) return false;
  if ([tab.from, editor.rulesSent].some((known) => sameJson(known, state.rules))) return true;
  const text = T(
    'A colleague has changed the rules meanwhile. Yours were not saved. Copy them, and open this tab again.',
  );
  if (editor.rulesTab === tab) say(editor, tab, text, false);
  else editor.host.toast(text, 'err');
  return false;
}

export async function saveRules(editor: BlockEditor): Promise<void> {
  const { host, T, state, rulesTab: tab } = editor;
  const overrides = tab && checked(editor, tab);
  if (!overrides) return;
  const sent = tab.text;
  await writeAlone(editor, async () => {
    if (!(await isUpToDate(editor, tab))) return;
    editor.rulesSent = overrides;
    const answer = await serverWrite(host, '/paneldraw/rules-save', { rules: JSON.stringify(overrides) });
    // They may be stored also without an answer.
    flushSymbols();
    if (!answer.noAnswer) editor.rulesSent = null;
    const tabNow = () => (editor.win.el.isConnected ? editor.rulesTab : null);
    const before = indented(state.rules);
    if (!answer.ok) {
      const reason = changeErrText(host, answer, 'error');
      if (tabNow() === tab) say(editor, tab, reason, false);
      else host.toast(reason, 'err');
      // Without an answer the library tells whether they were saved.
      if (!answer.noAnswer || !tabNow() || !(await readLibrary(editor))) return;
      if (!sameJson(state.rules, overrides)) return;
    }
    const shown = tabNow();
    state.rules = answer.rules ?? overrides;
    for (const built of [tab, shown]) if (built) built.from = state.rules;
    host.toast(T('Rules saved.'), 'ok');
    if (shown === tab && tab.text === sent) say(editor, tab, T('Rules saved.'), true);
    else if (shown !== tab && shown?.text === before) {
      // The tab was built again meanwhile, from the overrides that are now replaced.
      shown.text = indented(state.rules);
      paintAll(editor);
    }
    editor.onSaved?.();
  });
}

export function resetRules(editor: BlockEditor): void {
  if (!editor.rulesTab) return;
  editor.rulesTab.text = '{}';
  paintAll(editor);
  void saveRules(editor);
}
