/*
 * Answers calls about the address of the page and switches two of its elements on or off; alerts
 * go to the browser, and actions to the 'actions' addition.
 */
import { request } from '../../engine/core/request';
import { getAddition } from './additions';
import type { Procedures } from './define';

/** What concerns the page around the canvas. */
export const pageProcedures: Procedures = {
  'request.getParams'() {
    this.setResult({
      hashParams: request.getHashParams(),
      hashStr: request.getHashStr(),
      searchParams: request.getSearchParams(),
      searchStr: request.getSearchStr(),
    });
  },
  'navigation.setEnabled': ({ enable }) => showElement('navigator_container', enable),
  'fullscreen.setEnabled': ({ enable }) => showElement('embed-full-screen', enable),
  alert: ({ message }) => window.alert(message ?? ''),
  'actions.doAction': ({ action, arguments: args }) =>
    getAddition('actions')._doAction([action, args]),
};

/**
 * A call that leaves out `enable` shows the element, since undefined takes the default; null or
 * false hides it.
 */
function showElement(id: string, isShown = true): void {
  const element = document.getElementById(id);
  if (!element) throw new Error(`The page has no element "${id}"`);
  element.style.display = isShown ? 'block' : 'none';
}
