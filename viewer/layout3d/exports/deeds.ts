import { relaunch } from '../loading/relaunch.ts';
import type { Deeds } from '../shell/input/deeds.ts';
import { S } from '../state.ts';
import { closeInfo, openInfo } from './info.ts';
import { loadList } from './load.ts';
import { doRequest } from './request.ts';

/** The buttons of the header, the message cards and the info sheet. */
export const exportDeeds: Deeds = {
  close: () => window.VaroBridge.close(),
  info: () => openInfo(),
  history: () => openInfo(true),
  'info-close': closeInfo,
  retry: () => S.lastRetry?.(),
  relist: () => void loadList(false),
  relaunch: () => void relaunch(),
  request: () => void doRequest(),
};
