// The head: the document's name, state and place, View | Edit, Save and the File menu. Below it, the notes.
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { button } from '../base/buttons.ts';
import { isLive, locText, pathText } from '../base/document.ts';
import { $ } from '../base/page.ts';
import { editWhy, saveWhy, waitWhy } from '../base/reasons.ts';
import { t } from '../base/texts.ts';
import { ltrPaintHead } from '../letters/head.ts';
import { coHeadState } from '../live/strip.ts';
import { S } from '../state.ts';

function saveState(): TemplateResult | typeof nothing {
  const state = (look: string, sign: string, text: string) =>
    html`<span class="is ${look}">${sign} <span>${text}</span></span>`;
  if (S.co) {
    const told = coHeadState();
    return told ? state(...told) : nothing;
  }
  if (S.dirty) return state('changed', '●', t('Unsaved changes'));
  if (S.savedAt) return state('saved', '✓', t('Saved %t', { t: S.savedAt }));
  return S.src.kind === 'new' && S.ready ? state('', '○', t('Not saved yet')) : nothing;
}

function modeSwitch(): TemplateResult {
  const [view, edit] =
    S.kind === 'sheet'
      ? ['Look through the workbook (read-only)', 'Edit the workbook']
      : ['Read the document', 'Edit the document'];
  const editing = S.mode === 'edit';
  return html`<div class="segments">
    ${button({ command: 'view', sign: '👁', word: 'View', tip: view, why: waitWhy(), look: '', pressed: !editing })}
    ${button({ command: 'edit', sign: '✏', word: 'Edit', tip: edit, why: editWhy(), look: '', pressed: editing })}
  </div>`;
}

function saveButton(): TemplateResult | typeof nothing {
  if (S.src.kind !== 'folder' && S.src.kind !== 'new') return nothing;
  const tip = S.src.kind === 'folder' ? 'Save to the project folder' : 'Save to a project folder…';
  return button({ command: 'save', sign: '💾', tip, why: saveWhy(), look: 'key main icon-only' });
}

function head(): TemplateResult {
  const place = locText();
  const look = 'key bare icon-only';
  return html`${button({ command: 'close', sign: '✕', tip: 'Close (asks first when something is not saved)', look })}
    <i class="stripe"></i>
    <h1 class="name" dir="auto" title=${pathText()}>${S.name}</h1>
    <p class="where">${saveState()}<span class="cut">${place.sign} <bdi>${place.text}</bdi></span></p>
    <div class="keys">
      ${isLive() ? nothing : modeSwitch()}${saveButton()}
      ${button({ command: 'menu', sign: '⋮', tip: 'File: save a copy, share, PDF, open with another app', why: waitWhy(), look })}
    </div>`;
}

export function paintHead(): void {
  if (S.L) ltrPaintHead(S.L);
  else render(head(), $('head'));
}

export function paintWarn(): void {
  $('warn').hidden = S.mode !== 'edit' || S.warn.length === 0 || S.warnOff;
  render(
    html`<ul>${S.warn.map((text) => html`<li>⚠ <span>${text}</span></li>`)}</ul>
      ${button({ command: 'warnoff', sign: '✕', tip: 'Hide these notes', look: 'key bare icon-only' })}`,
    $('warn'),
  );
}
