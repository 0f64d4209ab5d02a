/*
 * Relays viewer events to the native host's bridge and puts the API object on `window` for calls
 * in the other direction. Listeners registered as the script loads turn events into bridge calls,
 * carrying a JSON payload, no argument, or raw values for shares. The only changing state here is
 * a flag that limits load announcements.
 */
import type { OrvexAPI as Client } from '../api/client/orvex-api';

declare const OrvexAPI: typeof Client;

/** What the native host puts on the page. Everything reaches it as text. */
type NativeBridge = Record<string, (...values: string[]) => void>;
declare const OrvexKitAndroid: NativeBridge;

const FRAME_ID = 'embeddedOrvex';

const native = OrvexKitAndroid;
const debug = (text: string) => native['postMessage'](text);
/**
 * The method is looked up when the event fires, so a wrong name throws then, not at registration.
 * Strings arrive quoted: `a` becomes `"a"`.
 */
const pass = (method: string) => (value: unknown) => native[method](JSON.stringify(value));
const tell = (method: string) => () => native[method]();

debug('create orvex API');
const api = new OrvexAPI(FRAME_ID);
// The host app drives the viewer through it.
Object.assign(window, { api });
let isModuleLoaded = false;

api.on('timeline.chapterTransition', (chapter) => {
  debug('<<<------ CHAPTER TRANSITION ------>>>');
  pass('chapterHandler')(chapter);
});
api.on('scene.ready', () => {
  // Rearms the flag, so the next `scene.loaded` is announced again.
  isModuleLoaded = false;
  debug('scene.ready');
  api.send('scene.metadata', pass('sceneMetaHandler'));
  api.send('scene.info', pass('sceneInfoHandler'));
});
api.on('camera.updated', pass('cameraUpdatedHandler'));
api.on('scene.loaded', () => {
  // Ready, loaded, loaded gives one `moduleLoaded` call; the repeat stops here.
  if (isModuleLoaded) return;
  isModuleLoaded = true;
  debug('ASSETS LOADED');
  native['moduleLoaded']();
});
api.on('scene.xrayEnabled', tell('xrayEnabledHandler'));
api.on('scene.xrayDisabled', tell('xrayDisabledHandler'));
api.on('scene.restored', tell('sceneRestoredHandler'));
api.on('scene.objectsShown', pass('objectsShownHandler'));
api.on('scene.objectsSelected', pass('objectsSelectedHandler'));
api.on('scene.picked', pass('pickHandler'));
// Unwraps the event: `{ time: 2.5 }` reaches the host as `2.5`.
api.on('timeline.playing', ({ time }) => pass('timelineHandler')(time));
api.on('timeline.completed', tell('timelineCompleteHandler'));
api.on('annotations.created', pass('annotationsCreatedHandler'));
api.on('annotations.shown', tell('annotationsShownHandler'));
api.on('annotations.destroyed', pass('annotationsDestroyedHandler'));
api.on('annotations.hidden', tell('annotationsHiddenHandler'));
api.on('hotspots.positionUpdated', pass('annotationsMovedHandler'));
api.on('native.share', ({ type, value }) => {
  debug(`got native share ${JSON.stringify(type)}`);
  // Bypasses `pass`, so both values go over without JSON quoting.
  native['nativeShareHandler'](type, value);
});
api.on('native.debugMessage', (message) => {
  debug(`$$$ got debug messsage ${JSON.stringify(message)}`);
});

debug('viewer frame ready');
