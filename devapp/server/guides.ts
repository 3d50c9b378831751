// The feature guides: what is new on each screen, and who has seen it.
import type { GuideActions, GuideConfig, GuideRecord } from '../../viewer/guide/record.ts';
import { inSample } from './project.ts';
import type { Context, Person, Room, Service } from './types.ts';

/**
 * Chooses the guides that a screen offers to a person, turns them into one language, and remembers
 * in the room which ones that person has finished. The table holds both languages; guidesFor
 * filters it and picks the words, and dueFor then drops what is already done. A page gets both
 * lists in its start configuration and can ask for the due ones again through the actions. The
 * actions write to the same per-person state that the configuration reads, so a finished guide is
 * missing from the next list of due ones.
 */
type Words = [english: string, arabic: string];

/** Guides by screen, each step with the element it explains. */
const guides: Record<string, { id: string; steps: [target: string, title: Words, text: Words][] }[]> = {
  submittal: [
    {
      id: 'submittal-marks',
      steps: [
        [
          '[data-do="markup"]',
          ['Mark the drawing together', 'ضع العلامات مع فريقك'],
          [
            'Tap here, choose a tool and touch the drawing. Everybody in the group sees your marks within seconds.',
            'اضغط هنا واختر أداة ثم المس المخطط. تظهر علاماتك لكل المجموعة خلال ثوانٍ.',
          ],
        ],
        [
          '.eye-place button',
          ['Whose marks you see', 'أيّ العلامات تظهر لك'],
          [
            'Show everybody’s marks, only your own, or the bare drawing.',
            'أظهر علامات الجميع أو علاماتك فقط أو المخطط دون علامات.',
          ],
        ],
        [
          '[data-do="wired"]',
          ['See what is wired', 'اعرف ما تم توصيله'],
          [
            'Finished wires turn green on the drawing. Tap one to see who did it and when.',
            'تظهر الأسلاك المنجزة بالأخضر على المخطط. اضغط على أحدها لتعرف من أنجزه ومتى.',
          ],
        ],
      ],
    },
    {
      id: 'submittal-room',
      steps: [
        [
          '[data-do="top-show"]',
          ['More room for the drawing', 'مساحة أكبر للمخطط'],
          [
            'The bar with search, marks and pages waits behind this button.',
            'شريط البحث والعلامات والصفحات في انتظارك خلف هذا الزر.',
          ],
        ],
      ],
    },
  ],
  install: [
    {
      id: 'install-basics',
      steps: [
        [
          '#pos',
          ['Where it goes', 'موضع التركيب'],
          [
            'The item on its plate or door, with its distances to the edges in millimetres.',
            'يظهر العنصر على لوح التركيب أو الباب، مع أبعاده عن الحواف بالملليمتر.',
          ],
        ],
        [
          '#bar [data-done]',
          ['One tap, and the next item is there', 'ضغطة واحدة ويظهر العنصر التالي'],
          [
            'Tap here when the item is in place. Without network the phone keeps the tap and sends it later.',
            'اضغط هنا بعد تركيب العنصر. عند انقطاع الاتصال يحفظ الهاتف الضغطة ويرسلها لاحقاً.',
          ],
        ],
        [
          '[data-a="pick"]',
          ['Work in your own order', 'اعمل بالترتيب الذي يناسبك'],
          [
            'Open the list to find an item by its tag or part number.',
            'افتح القائمة للبحث عن عنصر برمزه أو برقم القطعة.',
          ],
        ],
      ],
    },
  ],
  wiring: [
    {
      id: 'wiring-basics',
      steps: [
        [
          '#hd .ends',
          ['The two ends', 'طرفا السلك'],
          [
            'Tap an end to see its terminal on the drawing, also when it is on another page.',
            'اضغط على أحد الطرفين لرؤيته على المخطط، حتى لو كان في صفحة أخرى.',
          ],
        ],
        [
          '#bar [data-done]',
          ['One tap, and the next wire is there', 'ضغطة واحدة ويظهر السلك التالي'],
          [
            'Tap here when the wire is numbered and connected. It turns green on the drawing for everybody.',
            'اضغط هنا بعد ترقيم السلك وتوصيله، فيظهر بالأخضر على المخطط لدى الجميع.',
          ],
        ],
        [
          '#hd [data-a="pick"]',
          ['Work in your own order', 'اعمل بالترتيب الذي يناسبك'],
          [
            'Open the list to find a wire, or tap it on the drawing.',
            'افتح القائمة للبحث عن سلك، أو اضغط عليه في المخطط.',
          ],
        ],
        [
          // The compact head keeps the strip under Details.
          '#hd .details, #wsrc .wsrc-facts',
          ['What you wire from', 'مصدر عملك في التوصيل'],
          [
            'The submittal and the wire list in use are named here. A workshop manager can choose others for everyone.',
            'تجد هنا مخططات الاعتماد وقائمة الأسلاك المستخدمة. يمكن لمدير الورشة اختيار غيرها للجميع.',
          ],
        ],
      ],
    },
  ],
};

/**
 * What one person has done with the guides in one room. The ids in `done` are those of whole
 * guides, not of their steps, so a guide is either due with every step or not due.
 */
interface Seen {
  done: Set<string>;
  fabHidden: boolean;
}

/**
 * The state is kept under the employee's id, so two people in a room do not finish guides for each
 * other. The callers change the object in place and write nothing back.
 */
const seenBy = (room: Room, { eid }: Person): Seen =>
  room.part(`guides of ${eid}`, () => ({ done: new Set<string>(), fabHidden: false }));

/**
 * Gives the guides of the context's screen whether seen or not. A screen without an entry in the
 * table gives an empty list. On `submittal`, a customer gets only `submittal-room`, a staff member
 * both guides, and anybody with `view` in the address none, even if it has no value.
 */
function guidesFor({ screen, query, room, person }: Context): GuideRecord[] {
  // The number is the position in a Words pair, so the order english, arabic must stay the same in
  // every entry of the table. Any language but `ar` falls back to English.
  const language = query.get('lang') === 'ar' ? 1 : 0;
  // A view-only screen has few of the controls that its guide explains, and customers share their marks with nobody.
  const shown = (query.has('view') ? [] : (guides[screen] ?? [])).filter(
    ({ id }) => person.staff || id !== 'submittal-marks',
  );
  // The page gets plain strings: with `lang=ar`, a title pair is reduced to its second element.
  // The ids stay the same in both languages, so a guide finished in one is not due in the other.
  const records = shown.map(({ id, steps }) => ({
    id,
    steps: steps.map(([target, title, text]) => ({ target, title: title[language], text: text[language] })),
  }));
  return inSample(room, records);
}

/**
 * Starts from guidesFor, so a guide that is hidden from this person is never due, whatever `done`
 * holds.
 */
function dueFor(ctx: Context): GuideRecord[] {
  const { done } = seenBy(ctx.room, ctx.person);
  return guidesFor(ctx).filter(({ id }) => !done.has(id));
}

/** The address may say `guides=off`, or `guides=late` as when the app's own request is not back yet: the page then asks. */
export const everyConfig = (ctx: Context): GuideConfig => {
  const choice = ctx.query.get('guides');
  // `null` in `guides` means that the due guides are not known yet, while an empty list means that
  // none is due. The page can then fetch them with `guide_list`, which uses the same dueFor.
  return {
    guide_screen: ctx.screen,
    guides_all: choice === 'off' ? [] : guidesFor(ctx),
    guides: choice === 'late' ? null : dueFor(ctx),
    guide_fab_hidden: seenBy(ctx.room, ctx.person).fabHidden,
  };
};

export const actions: Service<GuideActions> = {
  guide_list: (_, ctx) => ({ guides: dueFor(ctx) }),
  guide_done({ id }, { room, person }) {
    // A Set makes a repeated call harmless. The id is not compared with the table; an unknown one
    // stays in the set without effect.
    seenBy(room, person).done.add(id);
    return {};
  },
  guide_fab_hide(_, { room, person }) {
    // Nothing here sets this back to false, so the choice holds as long as the room keeps this
    // person's state.
    seenBy(room, person).fabHidden = true;
    return {};
  },
};
