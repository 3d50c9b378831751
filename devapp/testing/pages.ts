import { existsSync, readdirSync } from 'node:fs';

/** Folders of viewer/ that are screens: each has a page. New ones are found by themselves. */
export const screens: string[] = readdirSync('viewer').filter((name) =>
  existsSync(`viewer/${name}/index.html`),
);

/** Addresses of the calculators' documents. */
export const calculators: string[] = readdirSync('engineering-tools')
  .filter((name) => existsSync(`engineering-tools/${name}/main.ts`))
  .map((name) => `/engineering-tools/${name}.html`);
