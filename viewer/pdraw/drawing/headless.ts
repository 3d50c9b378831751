// Draws, saves and publishes one panel without a window, by the steps that the window takes. For a host that goes
// through many panels in a row.
import { type Host, serverWrite, unlessItThrows } from '../base/host.ts';
import { changeErrText, isArabic, mkT } from '../base/texts.ts';
import { int, type Numeric, str } from '../base/values.ts';
import { vkParse } from '../model/variants.ts';
import { openDrawing } from './compute.ts';
import { describedNow } from './description.ts';
import { makeExports } from './exports.ts';
import { fetchPanel, hasOtherLines, messageOf, panelNow, Refusal } from './fetch.ts';
import { overlapNote } from './following.ts';
import { findPublished, findSaved, sentSave, storedNow } from './lost-answers.ts';
import { BLANK_DRAWING, isBlank } from './missing-symbols.ts';
import type { DrawingRecord } from './record.ts';
import {
  NO_FREE_SLOT,
  pinLayoutMode,
  placeOf,
  publishRequest,
  saveRequest,
  sceneOf,
  slotToSave,
  snapshotOf,
} from './requests.ts';
import type { Computed, Edited, Followed, Loaded, Origin } from './state.ts';

export interface DrawSaveOptions {
  variant?: string;
  /** Stands in the result until the server gives a name. */
  name?: string;
  web_project_id?: Numeric;
  /** Wins over the drawing's own choice. */
  dead_front?: boolean;
  /** False only saves. */
  publish?: boolean;
}

export type Step = 'load' | 'draw' | 'save' | 'publish';

type Outcome =
  | { ok: true; drawing: DrawingRecord | null; published: boolean }
  /** A run that failed at "publish" has saved the drawing. */
  | { ok: false; step: Step; code?: string; error: string };

export type DrawSaveResult = Outcome & { orvel_id: number; name: string };

type Run = Origin & Loaded & Computed & Edited & Followed;

const BEING_CHANGED = 'Another change to this panel is running — try again in a minute.';

/** Loading and drawing fill in the rest. */
function freshRun(host: Host, orvelId: number, options: DrawSaveOptions): Run {
  const start: Partial<Run> = {
    host,
    orvelId: () => orvelId,
    current: () => true,
    variant: vkParse(options.variant).key,
    webProjectId: int(options.web_project_id),
    webOfferItemId: 0,
    drawingId: 0,
    asNew: false,
  };
  return start as Run;
}

/** Runs that are begun anew because somebody changes the panel or its drawing meanwhile. */
const MOST_ROUNDS = 5;

/** Null when somebody has changed the panel, or saved its drawing, since the run has read them. */
async function takeSteps(
  run: Run,
  options: DrawSaveOptions,
  begin: (step: Step) => void,
): Promise<Outcome | null> {
  const { host } = run;
  begin('load');
  await fetchPanel(run);
  if (slotToSave(run) < 0) throw new Error(mkT(host)(NO_FREE_SLOT));

  begin('draw');
  openDrawing(run, options.dead_front);
  if (isBlank(run)) throw new Error(mkT(host)(BLANK_DRAWING));
  const overlap = overlapNote(run);
  if (overlap && !run.auto.notes.some(({ code }) => code === overlap.code))
    throw new Error(isArabic(host) ? overlap.ar : overlap.en);
  pinLayoutMode(run);
  let drawing = snapshotOf(run);
  const files = await makeExports(drawing, host);

  begin('save');
  const now = await panelNow(run);
  const stored = await storedNow(host, now, run.drawingId);
  if (now.ok && hasOtherLines(now, run.data)) return null;
  if (stored && str(stored.updated_at) !== str(run.data.drawing?.updated_at)) return null;
  if (now.ok) drawing = describedNow(drawing, now);
  const request = saveRequest(drawing, sceneOf(drawing), files);
  const sent = sentSave(request, drawing);
  const saved = await serverWrite(host, '/paneldraw/save', request);
  const found = saved?.noAnswer ? await findSaved(host, sent) : null;
  if (!saved?.ok && !found) throw new Refusal(host, saved, changeErrText);
  const record = found ?? saved.drawing ?? null;
  if (options.publish === false) return { ok: true, drawing: record, published: false };

  begin('publish');
  const place = placeOf(request, record);
  const sendable = await panelNow({ ...run, ...place });
  if (!sendable.ok) throw new Refusal(host, sendable);
  if (str(sendable.lines_hash) !== str(request.lines_hash)) return null;
  const published = await serverWrite(host, '/paneldraw/publish', publishRequest(run.orvelId(), place));
  const shown = published?.noAnswer ? await findPublished(host, place.drawingId, record) : null;
  if (!published?.ok && !shown) throw new Refusal(host, published, changeErrText);
  return { ok: true, drawing: shown ?? published.drawing ?? record, published: true };
}

/** Never rejects. `onStep` hears of each step as it starts. */
export async function drawSave(
  host: Host,
  orvelId: Numeric,
  given?: DrawSaveOptions | null,
  onStep?: ((step: Step) => void) | null,
): Promise<DrawSaveResult> {
  const options = given ?? {};
  let run = freshRun(host, int(orvelId), options);
  let step: Step = 'load';
  const begin = (next: Step) => {
    step = next;
    unlessItThrows(() => onStep?.(next));
  };
  const failed = (failure: unknown): Outcome => ({
    ok: false,
    step,
    ...(failure instanceof Refusal && failure.code && { code: failure.code }),
    error: messageOf(failure),
  });
  let outcome = await takeSteps(run, options, begin).catch(failed);
  for (let round = 1; !outcome && round < MOST_ROUNDS; round++) {
    run = freshRun(host, int(orvelId), options);
    outcome = await takeSteps(run, options, begin).catch(failed);
  }
  outcome ??= failed(mkT(host)(BEING_CHANGED));
  return { ...outcome, orvel_id: run.orvelId(), name: str(run.data?.panel?.name || options.name) };
}
