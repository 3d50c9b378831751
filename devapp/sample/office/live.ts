// What colleagues write in the sample live documents, and what somebody hostile puts into them.
import { HOSTILE_RAN } from '../hostile.ts';

export const LIVE_TEXTS = {
  ltr: {
    /** Paragraphs that were added before anybody looks. */
    added: [
      'We can deliver the main board two weeks earlier if the drawings are approved by Thursday.',
      'Spare parts for the first two years are included in the price.',
    ],
    /** What the writer types and takes back again while somebody looks. */
    typed: [
      'The busbars are tinned copper.',
      'A second cable entry from below is possible.',
      'Our fitters are on site from the first day.',
    ],
    corrected: 'Please send any changes by return.',
    version: 'Sent to the customer',
    remarks: ['Remarks', 'In stock', 'Ordered', 'Two weeks', 'Ask the maker'],
  },
  rtl: {
    added: [
      'يمكننا تسليم اللوحة الرئيسية قبل الموعد بأسبوعين إذا اعتُمدت المخططات قبل يوم الخميس.',
      'يشمل السعر قطع الغيار اللازمة للسنتين الأوليين.',
    ],
    typed: [
      'قضبان التوزيع من النحاس المطلي بالقصدير.',
      'يمكن إدخال الكابلات من الأسفل أيضاً.',
      'يبدأ فريق التركيب عمله في الموقع من اليوم الأول.',
    ],
    corrected: 'نرجو إرسال أي تعديلات في أقرب وقت.',
    version: 'أُرسل إلى العميل',
    remarks: ['ملاحظات', 'متوفر', 'طُلب', 'أسبوعان', 'يُسأل المصنّع'],
  },
};

const run = `window.${HOSTILE_RAN}=1`;

/** Blocks of somebody whose screen does not clean its markup. */
export const HOSTILE_BLOCKS = [
  `<p>A picture <img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=" onload="${run}"></p>`,
  `<p onmouseover="${run}">A paragraph</p>`,
  `<p><a href="java&#10;script:${run}">Terms</a></p>`,
  `<script>${run}</script>`,
  `<div><iframe srcdoc="<script>parent.${HOSTILE_RAN}=1</script>"></iframe></div>`,
  `<svg onload="${run}"><script>${run}</script></svg>`,
  `<p><style>body{display:none}</style><b data-cid="b1" id="head" contenteditable="false">Unclosed`,
];
