// The screen's picture viewer.
import { viewer } from '../../workshop/picture/viewer.ts';
import { $ } from '../base/page.ts';
import { viewerRules } from './viewer.ts';

export const V = viewer($('view'), viewerRules, () => {});
