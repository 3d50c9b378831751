import type { Project } from './description.ts';
import { mcc } from './panels/mcc.ts';
import { mdb } from './panels/mdb.ts';

/** The invented project that every screen is tried with. */
export const project: Project = {
  number: 'P-26118',
  title: 'North Jetty Pump Station',
  titleAr: 'محطة ضخ الرصيف الشمالي',
  customer: 'Port Works Authority',
  site: 'North Jetty, berth 4',
  siteAr: 'الرصيف الشمالي، المرسى 4',
  revision: 'C',
  date: '2026-11-12',
  drawn: 'H. Saleh',
  checked: 'L. Haddad',
  panels: [mdb, mcc('MCC-1', '-Q8'), { ...mcc('MCC-2', '-Q9'), routesOff: 5 }],
};
