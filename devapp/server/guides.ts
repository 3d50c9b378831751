// The feature guides: what is new on each screen, and who has seen it.
import type { GuideActions, GuideConfig, GuideRecord } from '../../viewer/guide/record.ts';
import { hostile } from '../sample/index.ts';
import type { Context, Person, Room, Service } from './types.ts';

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
          ['Whose marks you see', 'علامات من تظهر لك'],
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
  strip: [
    {
      id: 'strip-source',
      steps: [
        [
          '#install .wsrc-facts',
          ['What you install from', 'مصدر عملك في التركيب'],
          [
            'This line names the submittal and the 3D layout that the screen reads, and why.',
            'يبيّن هذا السطر التقديم والمخطط 3D اللذين تقرؤهما الشاشة، وسبب اختيارهما.',
          ],
        ],
        [
          '#install [data-wsrc="change"]',
          ['One choice for everyone', 'اختيار واحد للجميع'],
          [
            'A workshop manager can choose another submittal here. Both workshop screens follow at once.',
            'يمكن لمدير الورشة اختيار تقديم آخر من هنا، وتتبعه شاشتا الورشة فورًا.',
          ],
        ],
        [
          '#wire .wsrc-facts',
          ['The wire list follows', 'قائمة الأسلاك تتبع الاختيار'],
          [
            'When the wire list is older than the submittal, a line below says so.',
            'عندما تكون قائمة الأسلاك أقدم من التقديم، يظهر تنبيه أسفل هذا السطر.',
          ],
        ],
      ],
    },
  ],
};

interface Seen {
  done: Set<string>;
  fabHidden: boolean;
}

const seenBy = (room: Room, { eid }: Person): Seen =>
  room.part(`guides of ${eid}`, () => ({ done: new Set<string>(), fabHidden: false }));

function guidesFor({ screen, query, room }: Context): GuideRecord[] {
  const language = query.get('lang') === 'ar' ? 1 : 0;
  const records = (guides[screen] ?? []).map(({ id, steps }) => ({
    id,
    steps: steps.map(([target, title, text]) => ({ target, title: title[language], text: text[language] })),
  }));
  return room.sample === 'hostile' ? hostile(records) : records;
}

function dueFor(ctx: Context): GuideRecord[] {
  const { done } = seenBy(ctx.room, ctx.person);
  return guidesFor(ctx).filter(({ id }) => !done.has(id));
}

/** The address may say `guides=off`, or `guides=late` as when the app's own request is not back yet: the page then asks. */
export const everyConfig = (ctx: Context): GuideConfig => {
  const choice = ctx.query.get('guides');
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
    seenBy(room, person).done.add(id);
    return {};
  },
  guide_fab_hide(_, { room, person }) {
    seenBy(room, person).fabHidden = true;
    return {};
  },
};
