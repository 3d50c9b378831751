// What the home screen of the phone offers: every page that the project has.

export interface PageEntry {
  /** Folder in viewer/, or an address. */
  name: string;
  title: { en: string; ar: string };
  about: { en: string; ar: string };
}

const told: Record<string, Omit<PageEntry, 'name'>> = {
  submittal: {
    title: { en: 'Submittal', ar: 'مخططات الاعتماد' },
    about: {
      en: 'Read, mark and approve the drawing set',
      ar: 'قراءة المخططات ووضع الملاحظات عليها واعتمادها',
    },
  },
  layout3d: {
    title: { en: '3D layout', ar: 'المخطط ثلاثي الأبعاد' },
    about: { en: 'The panels as 3D models', ar: 'اللوحات كنماذج ثلاثية الأبعاد' },
  },
  strip: {
    title: { en: 'Source strip', ar: 'شريط المصدر' },
    about: {
      en: 'Which submittal the workshop reads',
      ar: 'أيّ مخططات اعتماد تقرأ منها الورشة',
    },
  },
};

const nameIn = (path: string) => path.split('/').at(-2)!;

/** A page without words of its own here goes by its folder's name. */
const entry = (name: string): PageEntry => ({
  name,
  ...(told[name] ?? { title: { en: name, ar: name }, about: { en: '', ar: '' } }),
});

/** The screens of the app, by the folders that have a page. */
export const screens: PageEntry[] = Object.keys(
  import.meta.glob(['/viewer/*/index.html', '/devapp/strip/index.html']),
).map((path) => entry(nameIn(path)));

/** The calculators: documents that work without the app. */
export const calculators: { name: string; address: string }[] = Object.keys(
  import.meta.glob('/engineering-tools/*/main.ts'),
).map((path) => {
  const name = nameIn(path);
  const words = name.replaceAll('-', ' ');
  return { name: words[0].toUpperCase() + words.slice(1), address: `/engineering-tools/${name}.html` };
});

/** The address of an open page; screens get the choices, which put them into the app. */
export function addressOf(name: string, query: Record<string, string>): string {
  if (name.startsWith('/')) return name;
  const folder = name === 'strip' ? '/devapp' : '/viewer';
  return `${folder}/${name}/index.html?${new URLSearchParams(query)}`;
}
