// The sample project's offer as Word documents, in Arabic and in English.
import { createCanvas } from '@napi-rs/canvas';
import type { Panel, Project } from '../description.ts';
import type { Block, Paragraph, Run, Table, WordDocument } from './docx.ts';
import { COMPANY, pricedPanels, pricedParts, VAT } from './prices.ts';

/**
 * Called without runs it gives an empty paragraph, which the offers use as a blank line.
 */
const text = (...runs: Run[]): Paragraph => ({ runs });
const heading = (words: string): Paragraph => ({ runs: [words], style: 'Heading1' });
const bullets = (...lines: string[]) =>
  lines.map((line): Paragraph => ({ runs: [line], style: 'ListBullet' }));
const head = (...titles: string[]) => titles.map((bold) => text({ bold }));
/**
 * The locale is fixed, so the Arabic offer shows the same digits and separators: 1500 becomes
 * 1,500.00.
 */
const money = (amount: number) => amount.toLocaleString('en-US', { minimumFractionDigits: 2 });
/**
 * `end` follows the document's direction, so amounts stand on the right in the English offer and
 * on the left in the Arabic one.
 */
const last = (one: Run): Paragraph => ({ runs: [one], align: 'end' });

/**
 * `titles` needs five entries, one for each width. `totals` needs three, in the order net, tax,
 * sum. The 15% in those labels is typed text, so it has to change together with `VAT`.
 */
function priceTable(
  project: Project,
  titles: string[],
  totals: string[],
  titleOf: (panel: Panel) => string,
): Table {
  const panels = pricedPanels(project);
  const net = panels.reduce((sum, { price }) => sum + price, 0);
  // The total rows have two cells for five columns, so the label has to span the first four, as
  // `table` in html.ts does. A net of 10,000 gives rows of 10,000.00, 1,500.00 and 11,500.00.
  return {
    widths: [600, 1200, 4470, 1000, 1800],
    rows: [
      head(...titles),
      ...panels.map(({ panel, price }, i) => [
        text(`${i + 1}`),
        text(panel.name),
        text(titleOf(panel)),
        text('1'),
        last(money(price)),
      ]),
      ...[net, net * VAT, net * (1 + VAT)].map((amount, i) => [
        text({ bold: totals[i] }),
        last({ bold: money(amount) }),
      ]),
    ],
  };
}

/** The panel from the front, with what sits on its doors. */
function frontPicture({ body, surfaces, devices, name }: Panel): Run {
  // The height is fixed at 600 pixels and the width follows the panel's proportions. A body 800
  // wide and 2000 high has a scale of 0.3 and a canvas 240 pixels wide.
  const scale = 600 / body.h;
  const canvas = createCanvas(Math.round(body.w * scale), 600);
  const pen = canvas.getContext('2d');
  // From here on, drawing uses the panel's own units with the origin at the bottom left and y
  // going up. A canvas counts y downwards, so without the negative scale and the shift by its
  // height the panel would stand on its head.
  pen.setTransform(scale, 0, 0, -scale, 0, canvas.height);
  const box = (colour: string, x: number, y: number, w: number, h: number) => {
    pen.fillStyle = colour;
    pen.fillRect(x, y, w, h);
  };
  // Later boxes cover earlier ones, so the order is body, door, then the devices on that door.
  box('#5f666d', 0, 0, body.w, body.h);
  for (const door of surfaces.filter(({ type }) => type === 'door')) {
    // A door's place is counted from the same origin as the body's, so the body's corner is taken
    // off. Devices are placed from their door's corner in turn. The door is drawn 6 units smaller
    // on each side, which leaves a rim of the body's colour around it.
    const [left, bottom] = [door.x - body.x, door.y - body.y];
    box('#d5d8d6', left + 6, bottom + 6, door.w - 12, door.h - 12);
    for (const { on, colour, x, y, w, h } of devices)
      if (on === door.id) box(colour ?? '#2b2f33', left + x, bottom + y, w, h);
  }
  // The stated size is half of the pixels, so the picture stays sharp when enlarged or printed:
  // 240 by 600 pixels are shown as 120 by 300.
  return {
    png: canvas.encodeSync('png'),
    w: Math.round(canvas.width / 2),
    h: 300,
    alt: `${name} from the front`,
  };
}

export function englishOffer(project: Project): WordDocument {
  // The second page describes the first panel alone, so the project must have at least one.
  const [main] = project.panels;
  const body: Block[] = [
    { runs: [`Offer ${project.number}`], style: 'Title' },
    text({ bold: 'To: ' }, project.customer),
    text({ bold: 'Project: ' }, `${project.title}, ${project.site}`),
    text({ bold: 'Date: ' }, project.date),
    text('Dear Sir or Madam,'),
    text(
      `Thank you for your enquiry. We are pleased to offer the panels below, built and tested to revision ${project.revision} of the drawings.`,
    ),
    heading('Prices'),
    priceTable(
      project,
      ['No.', 'Panel', 'Description', 'Qty', 'Price (SAR)'],
      ['Net total', 'VAT 15%', 'Total'],
      ({ title }) => title,
    ),
    heading('Terms'),
    ...bullets(
      'Delivery: ten weeks from the approval of the drawings.',
      'Payment: 30% with the order, the rest on delivery.',
      'This offer is valid for thirty days.',
    ),
    text('Our general terms apply: ', { link: 'https://example.com/terms', text: 'example.com/terms' }),
    'page break',
    heading(`${main.name}: ${main.title}`),
    { runs: [frontPicture(main)], align: 'center' },
    {
      widths: [2000, 6070, 1000],
      rows: [
        head('Part number', 'Main devices', 'Qty'),
        ...pricedParts([main])
          .slice(0, 8)
          .map(({ partNumber, desc, quantity }) => [text(partNumber), text(desc), last(`${quantity}`)]),
      ],
    },
    text(),
    text('Yours faithfully,'),
    text({ bold: project.checked }),
  ];
  return {
    rtl: false,
    header: text({ bold: COMPANY.en.name }, ` | ${COMPANY.en.address}`),
    footer: { runs: ['Page ', { field: 'PAGE' }], align: 'center' },
    body,
  };
}

export function arabicOffer(project: Project): WordDocument {
  // The English sentence near the end carries `ltr`, because it would otherwise take the
  // document's right-to-left direction. Unlike the English offer, the technical table here lists
  // all of the project's panels and there is no picture.
  const body: Block[] = [
    { runs: [`عرض سعر رقم ${project.number}`], style: 'Title', align: 'center' },
    text({ bold: 'السادة: ' }, 'هيئة أشغال الميناء المحترمين'),
    text({ bold: 'المشروع: ' }, `${project.titleAr}، ${project.siteAr}`),
    text('تحية طيبة وبعد،'),
    text(
      `يسرّنا أن نقدّم لكم عرضنا لتوريد اللوحات الكهربائية التالية، مصنّعة ومختبرة وفق المواصفة IEC 61439 والإصدار ${project.revision} من المخططات.`,
    ),
    heading('الأسعار'),
    priceTable(
      project,
      ['م', 'اللوحة', 'الوصف', 'الكمية', 'السعر (ريال)'],
      ['المجموع', 'ضريبة القيمة المضافة 15%', 'الإجمالي'],
      ({ titleAr }) => titleAr,
    ),
    heading('الشروط'),
    ...bullets(
      'التسليم: عشرة أسابيع من تاريخ اعتماد المخططات.',
      'الدفع: 30% مع أمر الشراء، والباقي عند التسليم.',
      'هذا العرض ساري المفعول لمدة ثلاثين يوماً.',
    ),
    'page break',
    heading('البيانات الفنية'),
    {
      widths: [1800, 2400, 2400, 2470],
      rows: [
        head('اللوحة', 'التيار المقنن (أمبير)', 'درجة الحماية', 'العرض (مم)'),
        ...project.panels.map(({ name, supply, body }) =>
          [name, supply.amps, supply.ip, body.w].map((value) => text(`${value}`)),
        ),
      ],
    },
    text(),
    { runs: ['All panels are routine tested in our works before delivery (IEC 61439-2).'], ltr: true },
    text('وتفضلوا بقبول فائق الاحترام،'),
    text({ bold: 'إدارة المبيعات' }),
  ];
  // `rtl` also decides which side `end` means, so the amounts in the price table depend on it.
  return {
    rtl: true,
    header: text({ bold: COMPANY.ar.name }, ` | ${COMPANY.ar.address}`),
    footer: { runs: ['صفحة ', { field: 'PAGE' }], align: 'center' },
    body,
  };
}
