// The customer's decline, with its reason, marks and attached files.

import type { BridgeResult } from '../../bridge/contract.ts';
import { noVerdict } from '../../kit/failure.ts';
import { html, nothing, repeat } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import type { AttachedFile, SubmittalActions } from '../actions.ts';
import { call } from '../base/app.ts';
import { titleOf } from '../base/config.ts';
import { toast } from '../base/messages.ts';
import { sheet } from '../base/sheet.ts';
import { changeErrText, errText, ic, t } from '../base/texts.ts';
import { backup } from '../marking/changes.ts';
import { numbers, sortedMarks } from '../marking/marks.ts';
import { burnOrPictures } from '../output/burn.ts';
import { baseName, markedName } from '../output/file-names.ts';
import { sbmkReason } from '../output/request-text.ts';
import { isOpen } from '../pages/document.ts';
import { cfg, S } from '../state.ts';
import {
  begin,
  buttons,
  decided,
  end,
  logFailure,
  onProgress,
  sent,
  summary,
  textField,
  toMarkup,
} from './decision-sheet.ts';

/** A file is being picked or sent. */
let attaching = false;

/** Files go on their way while the sheet is closed, or another one is open. */
const inDecline = () => sheet.now?.kind === 'decline';

/** The customer declines the submittal, with marks, files and a reason. */
export function openDecline(): void {
  if (S.busy || !cfg.can.decline) return;
  const title = () => (S.marks.length ? 'Decline with marks' : 'Decline');
  sheet.open({
    kind: 'decline',
    tall: true,
    focus: S.marks.length ? undefined : 'textarea',
    view: () => ({
      title: t(title()),
      sub: titleOf(cfg),
      body: html`${summary()}${textField('reason', 'Reason for declining', 2000, 'Explain why you are declining…')}
        <p class="small sub">${t('Varo receives the PDF with your marks drawn on it, and the reason.')}</p>
        ${cfg.can.attach ? attachments() : nothing}${toMarkup('Mark up the PDF')}`,
      foot: buttons({ label: title(), icon: 'xcircle', look: 'stop', run: doDecline, waits: attaching }),
    }),
  });
}

function attachments() {
  return html`<div class="field attachments">${t('Files (optional)')}
    <ul class="rows files">${repeat(S.files, (file) => file.id, fileRow)}</ul>
    <button class="key ${attaching ? 'busy' : ''}" ?disabled=${S.busy || attaching} @click=${ccrAttach}>
      ${attaching ? html`<i class="ring"></i>` : ic('clip', 20)}<span class="word">${t(attaching ? 'Uploading…' : 'Attach files')}</span>
    </button>
  </div>
  <p class="small sub">${t('Photos, PDF, drawings (DWG / DXF), Word, Excel or ZIP — up to 25 MB each, 20 files. They go to Varo with your decline.')}</p>`;
}

function fileRow({ id, name, size }: AttachedFile) {
  const remove = t('Remove this file');
  return html`<li>${ic('page', 20)}<span class="what cut" dir="auto">${name}</span><span class="small sub">${ltr(fileSize(size))}</span>
    <button class="key bare icon-only" ?disabled=${S.busy} title=${remove} aria-label=${remove} @click=${() => ccrRemove(id)}>${ic('trash', 19)}</button>
  </li>`;
}

async function ccrAttach(): Promise<void> {
  if (S.busy || attaching) return;
  attaching = true;
  sheet.error('');
  const answer = await call('ccr_attach', {}, null, (text, percent) => {
    if (inDecline()) onProgress(text, percent);
  });
  attaching = false;
  S.files = [...S.files, ...(answer.files ?? [])];
  const why = attachFailure(answer);
  if (!inDecline()) return toast(why, 'err');
  sheet.progress('');
  if (why) sheet.error(why);
}

/** Why a file is missing on the list; '' when none is. */
function attachFailure(answer: BridgeResult<SubmittalActions['ccr_attach']['answer']>): string {
  // Closing the file picker is no failure.
  if (answer.ok ? !answer.error : answer.code === 'cancelled') return '';
  // Wherever a lost file is now: the decline goes without it.
  return errText(noVerdict(answer) ? null : answer, 'The file could not be attached.');
}

async function ccrRemove(id: AttachedFile['id']): Promise<void> {
  const answer = await call('ccr_attach_remove', { id });
  if (answer.ok) S.files = S.files.filter((file) => String(file.id) !== String(id));
  if (inDecline()) sheet.error(answer.ok ? '' : changeErrText(answer, 'Could not record your decision.'));
}

async function doDecline(): Promise<void> {
  if (S.busy) return;
  backup();
  const note = S.reason.trim();
  const marks = sortedMarks();
  if (!marks.length && !note && !S.files.length) {
    const missing = cfg.can.attach
      ? 'Mark the PDF, attach a file or write why you decline it.'
      : 'Mark the PDF or write why you decline it.';
    return sheet.error(t(missing));
  }
  if (marks.length && !isOpen()) return sheet.error(t('The PDF is still loading — try again in a moment.'));

  const author = cfg.author || t('Customer');
  const reason = sbmkReason(note, marks, numbers());
  try {
    begin(t(marks.length ? 'Preparing the marked PDF…' : 'Declining…'));
    const pdf = marks.length ? await burnOrPictures({ author, reason: note }) : null;
    begin(t('Declining…'));
    const named = S.marks.map((mark) => ({ ...mark, author: mark.author || author }));
    const answer = await call(
      'decline',
      {
        reason,
        note,
        marks: named,
        ccr_marks: named,
        doc_name: cfg.title || baseName(),
        file_name: markedName(),
        attach_ids: S.files.map((file) => file.id).join(','),
      },
      { marked_pdf: pdf ?? undefined },
      onProgress,
    );
    if (!answer.ok) return end(changeErrText(answer, 'Could not record your decision.'));
    decided('Declined');
    sent();
  } catch (failure) {
    logFailure('Decline', failure);
    end(t('The marked PDF could not be prepared. Try again.'));
  }
}

const MB = 2 ** 20;

/** A file's size for people: "3.4 MB", "870 KB". */
const fileSize = (bytes: number): string =>
  bytes >= MB ? `${Math.round((bytes * 10) / MB) / 10} MB` : `${Math.max(1, Math.round(bytes / 1024))} KB`;
