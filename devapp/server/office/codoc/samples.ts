// Live documents that are there already: the sample offers, the price list and a letter, with two days of work in them.
import { recordOf } from '../../../../viewer/codoc/model/grid-sheets.ts';
import { Sheet } from '../../../../viewer/codoc/model/sheet.ts';
import { Word } from '../../../../viewer/codoc/model/word.ts';
import type { WordState } from '../../../../viewer/codoc/records.ts';
import type { LiveSource, Person } from '../../../../viewer/codoc/service.ts';
import { LTR_PAGE1, mapFields } from '../../../../viewer/office/letters/letter.ts';
import { readXlsx } from '../../../../viewer/office/sheet/xlsx/read.ts';
import { htmlBlocks, LOOKS } from '../../../sample/office/html.ts';
import { BODIES } from '../../../sample/office/letters.ts';
import { HOSTILE_BLOCKS, LIVE_TEXTS } from '../../../sample/office/live.ts';
import { arabicOffer, englishOffer } from '../../../sample/office/offers.ts';
import { SAMPLE_PATHS, SAMPLE_PROJECT, type SampleName } from '../../../sample/office/paths.ts';
import { priceList } from '../../../sample/office/workbooks.ts';
import { roles } from '../../people.ts';
import { inSample, projectOf } from '../../project.ts';
import type { Context } from '../../types.ts';
import { A4 } from '../converter/package.ts';
import { identityOf } from '../letters/letterhead.ts';
import { letterOf, SAMPLE_LETTERS } from '../letters/register.ts';
import { dirOf, fileAt, labelOf, nameOf, stampOf } from '../store.ts';
import type { LiveDocument, LiveOp, LiveState } from './document.ts';
import { askService } from './paths.ts';
import { takePush } from './push.ts';
import { codocOf, colleague, writerOf } from './room.ts';
import { recordSave } from './saves.ts';
import { sharedFrom } from './service.ts';
import { proseOf, remark } from './writer.ts';

/** What somebody shares. */
interface Shared {
  name: string;
  src: LiveSource;
  state: LiveState;
}

async function sourceOf({ room }: Context, sample: SampleName): Promise<Pick<Shared, 'name' | 'src'>> {
  const rel = SAMPLE_PATHS[sample];
  const [name, dir, pid] = [nameOf(rel), dirOf(rel), SAMPLE_PROJECT];
  const file = fileAt(room, pid, rel);
  // A file that is not in the room gives a null stamp, which `shareEarlier` then leaves out of the
  // save it records.
  const stamp = file ? await stampOf(file) : null;
  return { name, src: { pid, plabel: labelOf(room, pid), dir, rel, name, route: 'folder', stamp } };
}

/**
 * Ids follow the position, and `order` and `b` must agree on them: three blocks give b1, b2 and b3
 * in both. Blocks added later use n and h, so they cannot collide with these.
 */
const withBlocks = (state: WordState, blocks: readonly string[]): WordState => ({
  ...state,
  order: blocks.map((_, i) => `b${i + 1}`),
  b: Object.fromEntries(blocks.map((markup, i) => [`b${i + 1}`, markup])),
});

async function offer(ctx: Context, sample: 'offer' | 'offer-ar'): Promise<Shared> {
  const document = (sample === 'offer' ? englishOffer : arabicOffer)(projectOf(ctx.room));
  const look = { page: A4, css: LOOKS, ...(document.rtl ? { dir: 'rtl', lang: 'ar' } : { lang: 'en-GB' }) };
  return { ...(await sourceOf(ctx, sample)), state: withBlocks(Word.empty(look), htmlBlocks(document)) };
}

async function prices(ctx: Context): Promise<Shared> {
  const { sheets } = await readXlsx(await priceList(projectOf(ctx.room)));
  const s = Object.fromEntries(sheets.map((sheet) => [Sheet.sk(sheet.index), recordOf(sheet)]));
  return { ...(await sourceOf(ctx, 'prices')), state: { ...Sheet.empty(), s } };
}

/** A letter that has a number but was never saved: its number can still be released. */
function letter({ room }: Context): Shared {
  const { details, ...head } = letterOf(room, SAMPLE_LETTERS.reserved)!;
  const identity = identityOf(head);
  // Field values travel as text, as the test for `fld` ops demands, so the numeric ids are turned
  // into strings. The named fields come after the spread and win over what `mapFields` gave.
  const fd = {
    ...mapFields((key) => details[key]),
    lang: details.lang,
    template_id: `${details.template_id}`,
    contact_id: `${details.contact_id}`,
    contact_name: details.to_name,
    project_id: `${details.project_id}`,
    project_label: labelOf(room, details.project_id),
  };
  // The `s` flag lets a paragraph run over several lines, and the lazy match ends it at its first
  // closing tag. Only paragraphs without attributes are found; with none at all the result would
  // be null and `withBlocks` would fail.
  const blocks = BODIES.en.match(/<p>.*?<\/p>/gs)!;
  return {
    name: `${identity.ref} — ${details.subject}`,
    src: { type: 'letter', ...identity },
    state: { ...withBlocks(Word.empty({ page: LTR_PAGE1, lang: 'en' }), blocks), fd },
  };
}

const SAMPLES: Record<string, (ctx: Context) => Shared | Promise<Shared>> = {
  offer: (ctx) => offer(ctx, 'offer'),
  'offer-ar': (ctx) => offer(ctx, 'offer-ar'),
  prices,
  letter,
};

const HOUR = 3_600_000;

/** What three people did to it, in turn. */
function earlierWork(state: LiveState): [LiveOp, LiveOp, LiveOp] {
  if (state.k === 'sheet') {
    const [sheet] = Sheet.sids(state);
    const { remarks } = LIVE_TEXTS.ltr;
    return [0, 1, 2].map((n) => remark(state, sheet, n + 1, remarks[n])) as [LiveOp, LiveOp, LiveOp];
  }
  const { added, corrected } = LIVE_TEXTS[state.dir];
  const [first] = proseOf(state);
  // The lookahead finds the place just before the closing tag at the very end, so the correction
  // lands inside the paragraph. A block that ends otherwise stays as it is.
  const h = state.b[first].replace(/(?=<\/p>$)/, ` ${corrected}`);
  // The order counts: n2 names n1 as the block before it, so the second op needs the first one
  // applied.
  return [
    { o: 'ins', id: 'n1', after: first, h: `<p>${added[0]}</p>` },
    { o: 'ins', id: 'n2', after: 'n1', h: `<p>${added[1]}</p>` },
    { o: 'set', id: first, h },
  ];
}

/** Shares it two days ago, and has people work on it since. */
function shareEarlier(ctx: Context, { name, src, state }: Shared): LiveDocument {
  const { room } = ctx;
  const service = codocOf(room);
  const [manager, engineer, technician] = [roles.manager, roles.engineer, roles.technician].map((role) =>
    colleague(room, role.name),
  );
  const writer = writerOf(room);
  // The clock starts 50 hours back and moves with each step: pushes at 46, 42 and 38 hours ago,
  // the save at 37, the hostile blocks at 33. A new step must still end before the present.
  let now = ctx.now() - 50 * HOUR;
  const members = [
    { eid: engineer.eid, role: 'edit' },
    { eid: writer.eid, role: 'edit' },
    { eid: technician.eid, role: 'view' },
  ];
  const texts = { state: JSON.stringify(state), src: JSON.stringify(src), members: JSON.stringify(members) };
  askService(service, manager, 'create', { kind: state.k, name, ...texts, note: '', link_only: 0 }, now);
  // Looked up by its source, because `takePush` and `recordSave` work on the document itself. This
  // relies on the sharing above having succeeded.
  const doc = sharedFrom(service, src)!;
  const push = (who: Person, ...ops: LiveOp[]) => {
    // Four hours outlast both the six seconds of a lease and the 300 seconds within which log
    // entries merge, so nobody is held off and each push gets entries of its own.
    now += 4 * HOUR;
    const numbered = ops.map((op, i) => ({ ...op, c: `c${i}` }));
    // With the document's current `rev` no earlier change counts as news to the sender; an older
    // one could have the op answered as gone or held.
    takePush(doc, numbered, { ...who, client: `earlier ${who.eid}`, rev: doc.rev }, now, true);
  };
  // Worked out from the first state, which the pushes leave alone: the document was made from JSON
  // text and has its own copy.
  const [first, second, third] = earlierWork(state);
  push(engineer, first);
  push(writer, second);
  const label = inSample(room, { text: LIVE_TEXTS[state.k === 'word' ? state.dir : 'ltr'].version }).text;
  // Saved between the second and third push, so this version lacks the manager's change and there
  // is a difference to look back at.
  askService(service, engineer, 'version-save', { id: doc.id, label }, now);
  push(manager, third);
  now += HOUR;
  // A letter's source has no `route`, so no save is recorded for it.
  if ('route' in src)
    recordSave(doc, engineer, { rev: doc.rev, ...(src.stamp && { stamp: src.stamp }) }, now);
  if (room.sample === 'hostile') {
    doc.name = inSample(room, { name }).name;
    // They go behind n2, which the writer's earlier push put there; a sheet has no such block and
    // gets the hostile name alone.
    const hostile = HOSTILE_BLOCKS.map((h, i): LiveOp => ({ o: 'ins', id: `h${i}`, after: 'n2', h }));
    if (state.k === 'word') push(writer, ...hostile);
  }
  return doc;
}

/** The sample that the address names by `live=`. Once its sharing has ended the next window gets a new one. */
export async function liveSample(ctx: Context, name: string): Promise<LiveDocument | undefined> {
  // The map belongs to the room, so windows in one room share a sample and another room makes its
  // own.
  const made = ctx.room.part('live samples', () => new Map<string, LiveDocument>());
  const known = made.get(name);
  if (known && !known.ended) return known;
  // The name comes from outside, and an inherited one such as `toString` must not pass for a
  // sample.
  if (!Object.hasOwn(SAMPLES, name)) return undefined;
  const shared = await SAMPLES[name](ctx);
  // Two windows may both have waited above for the same sample. From here to the end nothing
  // waits, so the second finds what the first shared and no second document is made from that
  // source.
  const doc = sharedFrom(codocOf(ctx.room), shared.src) ?? shareEarlier(ctx, shared);
  made.set(name, doc);
  return doc;
}
