// The script of the layout profiles: registers them, and publishes their pieces on VaroPanelDraw.
import { registerProfiles } from './profiles/register.ts';

const PD = window.VaroPanelDraw;
if (!PD?.profiles || !PD._int) throw new Error('paneldraw-profiles needs paneldraw loaded first');

registerProfiles();
