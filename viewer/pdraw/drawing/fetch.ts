// Reads a panel from the server, with the symbols and the logo, and settles which variant and drawing are open.
import { type ApiResult, type Host, serverRead } from '../base/host.ts';
import { errText, isArabic, mkT } from '../base/texts.ts';
import { int, isObj, str, yes } from '../base/values.ts';
import { vkParse } from '../model/variants.ts';
import { describedBy, descriptionOf, newDescription, takeDescription } from './description.ts';
import { editsAnything } from './following.ts';
import { loadSymbols, logoData } from './loaders.ts';
import type { DrawingRecord, PanelAnswer } from './record.ts';
import { nextSlot, openedDrawing, panelDrawings, slotOf, variantOf } from './slots.ts';
import type { Loaded, Origin } from './state.ts';

export const NOT_MADE = 'The drawing could not be made';

/** A failed answer as an exception; its message is in the user's language. */
export class Refusal extends Error {
  readonly code?: string;
  constructor(host: Host, answer?: { ok: boolean; code?: string } | null, textOf = errText) {
    super(textOf(host, answer, mkT(host)(NOT_MADE)));
    this.code = answer?.code;
  }
}

export const messageOf = (failure: unknown) => str(failure instanceof Error ? failure.message : failure);

const readPanel = (S: Loaded & Origin) =>
  serverRead(S.host, '/paneldraw/panel', {
    orvel_id: S.orvelId(),
    variant: S.variant || undefined,
    drawing_id: (!S.asNew && S.drawingId) || undefined,
    web_project_id: S.webProjectId || undefined,
    web_offer_item_id: S.webOfferItemId || undefined,
  });

/** The panel as it is now. Never rejects: no answer is one that is not `ok`. */
export async function panelNow(S: Loaded & Origin): Promise<ApiResult<PanelAnswer>> {
  const now = await readPanel(S).catch(() => null);
  return isObj(now) ? now : { ok: false, error: '', noAnswer: true };
}

/** Whether the panel has other lines than those that a drawing shows. False when nobody can tell. */
export const hasOtherLines = (now: PanelAnswer, { lines_hash }: Pick<PanelAnswer, 'lines_hash'>) =>
  Boolean(lines_hash && now.lines_hash && str(now.lines_hash) !== str(lines_hash));

type Opening = Loaded & Origin & { phone?: boolean };

/** Only a drawing's scene tells which parts its edits are on, once the panel has changed. */
function needsScene({ asNew }: Loaded, data: PanelAnswer): boolean {
  const drawing = openedDrawing({ data, asNew });
  return yes(data.stale) && int(drawing?.id) > 0 && editsAnything(drawing?.moves);
}

async function readAll(S: Opening, forceSymbols: boolean, withScene: boolean): Promise<boolean> {
  const { host, current } = S;
  const [symAns, data, logo] = await Promise.all([
    loadSymbols(host, forceSymbols),
    readPanel(S),
    S.logo || logoData(host),
  ]);
  if (!current()) return false;
  if (!symAns?.ok) throw new Refusal(host, symAns);
  if (!data?.ok) throw new Refusal(host, data);
  // Without them the drawing would be one of another panel, or of none. A panel that has no lines yet is drawn.
  if (!isObj(data.panel) || !Array.isArray(data.lines)) throw new Refusal(host, null);
  if (withScene && needsScene(S, data)) {
    const query = { drawing_id: int(data.drawing?.id), scene: 1 } as const;
    const answer = await serverRead(host, '/paneldraw/drawing', query).catch(() => null);
    if (!current()) return false;
    // The moves come with it: a colleague may have saved the drawing in between.
    if (answer?.ok && isObj(answer.drawing)) data.drawing = { ...data.drawing, ...answer.drawing };
    // A phone only views, and stores no edit under a wrong part.
    else if (!S.phone) throw new Refusal(host, answer);
  }
  Object.assign(S, { symAns, data, logo });
  settleVariant(S);
  S.vkLabels = variantLabels(S, isArabic(host));
  settleDrawing(S);
  return true;
}

/**
 * Fills the `Loaded` slice for a drawing that is about to open, or rejects with a `Refusal` and leaves it alone. Answers
 * false, with nothing changed and no rejection, when another panel or drawing was opened meanwhile.
 */
export const fetchPanel = (S: Opening, forceSymbols = false) => readAll(S, forceSymbols, true);

/** By answer: its place in the order in which panels were read again. */
const askedAt = new WeakMap<object, number>();
let refetches = 0;

/** Reads the open panel again. A title and a default flag that the user has changed stay. */
export async function refetchPanel(S: Loaded & Origin): Promise<boolean> {
  const asked = ++refetches;
  const read = { ...S };
  const { drawingId } = S;
  const { drawing } = S.data;
  if (!(await readAll(read, false, false))) return false;
  if ((askedAt.get(S.data) ?? 0) > asked) return true;
  askedAt.set(read.data, asked);
  // A save that ended meanwhile knows the drawing better than an answer asked for before it.
  const savedMeanwhile = S.drawingId !== drawingId || S.data.drawing !== drawing;
  if (savedMeanwhile) Object.assign(read.data, { drawing: S.data.drawing, drawings: S.data.drawings });
  // A new drawing stays one, also when somebody else has saved the panel's first one since.
  else if (!drawingId && !isObj(drawing)) Object.assign(read.data, { drawing, stale: false });
  else if (read.drawingId !== drawingId) Object.assign(S, { drawingId: read.drawingId, slot: read.slot });
  Object.assign(S, { symAns: read.symAns, data: read.data, logo: read.logo });
  Object.assign(S, { variant: read.variant, vkLabels: read.vkLabels });
  if (S.asNew || !S.drawingId) S.slot = nextSlot(S);
  if (!savedMeanwhile) takeDescription(S, describedBy(S.data, S));
  return true;
}

/** The server may normalise the key. A variant that it does not know yet stays the one asked for. */
function settleVariant(S: Loaded): void {
  const answered = isObj(S.data.variant) ? S.data.variant : {};
  if (answered.key) S.variant = vkParse(answered.key).key;
  else if (S.variant) S.data.variant = { ...answered, ...vkParse(S.variant) };
}

function variantLabels(S: Loaded, arabic: boolean): Record<string, string> {
  const textOf = (badge: DrawingRecord['badge']) =>
    str(isObj(badge) ? (arabic && badge.ar) || badge.en : badge);
  const badges = [...panelDrawings(S), { vk: S.variant, badge: S.data.variant?.badge }];
  return Object.fromEntries(
    badges.map((entry) => [variantOf(entry), textOf(entry.badge)]).filter(([, text]) => text),
  );
}

function settleDrawing(S: Loaded): void {
  const drawing = openedDrawing(S);
  // A new drawing has its own slot from the start: the editor keeps its history and its draft by the slot.
  S.slot = drawing ? slotOf(drawing) : nextSlot(S);
  if (drawing) S.drawingId = int(drawing.id);
  else if (!isObj(S.data.drawing)) S.drawingId = 0;
  const described = drawing ? descriptionOf(drawing) : newDescription(S.data, S.variant);
  Object.assign(S, described, { described });
}
