/*
 * Translates loose address settings into store actions; the exported functions need an injection
 * context. Small readers turn a setting into a number or an enum member, and for labels and the
 * way to interact a missing one leaves the store's value in place. The widget's set-up announces
 * the host first, then derives the elements from those the store holds, then decides what covers
 * the viewer. Account settings take a longer way: they are requested by an action and come back
 * through a selector.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { ScrollCaptureMode } from '../../engine-bridge/engine/engine.model';
import { InteractType, LayoutMode, ViewWindow } from '../../shell/elements/ui-elements';
import { environment } from '../../shell/environment/environment';
import { StorageKey } from '../../shell/storage/storage-keys';
import { StorageService } from '../../shell/storage/storage.service';
import { createListener } from '../../shell/store/create-listener';
import { WidgetUrlConfig } from '../../shell/url/widget-url-config';
import * as ViewActions from '../../shell/view/view.actions';
import { NodeInfoSource } from '../../shell/view/view.model';
import { getInteractType, getUI, shouldWindowOpen } from '../../shell/view/view.selectors';
import * as WidgetActions from '../../shell/widget/widget.actions';
import { getWidgetSettings } from '../../shell/widget/widget.selectors';
import * as LabelActions from '../../story/labels/labels.actions';
import { applyUIConfig } from '../../ui/config/apply-ui-config';
import { parseUrlUIConfig } from '../../ui/config/parse-url-ui-config';
import { ViewService } from '../../ui/view-service/view.service';

/** Set by the page before anything else runs. */
declare const QV_DOCUMENT_REFERRER: string;

/** Puts what the address says about labels and layout into the store. */
export function setUpLabels(config: WidgetUrlConfig): void {
  const store = inject(Store);
  // The first name wins if both are given. A 0 counts as stated, which is why the result is
  // compared with null and not tested for truth.
  const breakpoint = readNumber(config['ui-collapse-label'] ?? config['annotation-collapse']);
  if (breakpoint !== null) store.dispatch(new ViewActions.SetLabelBreakpoint(breakpoint));
  const scale = readNumber(config['label-scale']);
  if (scale !== null) store.dispatch(new LabelActions.SetLabelScale(scale));
  const layout = config['ui-layout'];
  if (layout != null) store.dispatch(new ViewActions.SetLayout(layout as LayoutMode));
}

/** Tells the store who shows the viewer, which elements it has, and what covers it at first. */
export function setUpWidget(config: WidgetUrlConfig): void {
  const store = inject(Store);
  const isEmbedded = window !== window.top;
  // Inside a frame, location is the viewer's own address and not that of the page around it, so
  // the referrer serves as host.
  const host = isEmbedded ? QV_DOCUMENT_REFERRER : location.href;
  store.dispatch(new WidgetActions.SetupWidget(host, isEmbedded, config));

  const uiParams = parseUrlUIConfig(config);
  const ui = applyUIConfig(store.selectSnapshot(getUI), uiParams);
  store.dispatch(new ViewActions.SetUI(ui));
  // The same object as above, so the initial elements match the current ones at the start.
  store.dispatch(new ViewActions.SetInitialUI(ui));
  store.dispatch(new EngineActions.SetScrollMode(readScrollMode(config)));

  // Only an explicit false waits for the user. A missing setting gives undefined === false, and
  // loading is not held back.
  const isOnDemand = config['auto-load'] === false;
  const invites = [
    'initial.play',
    'initial',
    'initial.button',
    'initial.hand',
    'initial.hand-hint',
  ];
  // Any truthy invitation covers the viewer, while readInteractType asks for exactly true. Without
  // an invitation, the store's own state may still call for the cover.
  const isCovered =
    invites.some((name) => config[name]) ||
    store.selectSnapshot(shouldWindowOpen(ViewWindow.Interact));
  // Local storage holds text, hence the comparison with a string. A missing entry counts as not
  // seen.
  const isTutorialSeen =
    inject(StorageService).getLocalItem(StorageKey.GettingStartedTutorial) === 'true';
  const hasTutorial = uiParams['tutorial'] === true && !isTutorialSeen;
  // The array is complete before its first action is dispatched, so the interaction type read
  // inside it is the one from before this call.
  store.dispatch([
    new ViewActions.SetOnDemand(isOnDemand),
    new ViewActions.ToggleWindow(ViewWindow.OnDemand, isOnDemand),
    new ViewActions.SetInteractType(
      readInteractType(config) ?? store.selectSnapshot(getInteractType),
    ),
    new ViewActions.ToggleWindow(ViewWindow.Interact, isCovered),
    new ViewActions.ToggleWindow(ViewWindow.Tutorial, hasTutorial),
    new ViewActions.StartTutorial(hasTutorial),
    new ViewActions.SetUsePrintImage(config['ui-print-image'] === true),
  ]);
}

/** What the product account has decided for all its viewers. */
export function setUpProductAccount(accountId: WidgetUrlConfig[string]): void {
  if (environment.offline || !accountId) return;
  const viewService = inject(ViewService);
  // Listens before the request below goes out, so the answer finds somebody waiting. Until
  // settings are there, the loop runs over an empty list.
  createListener().select(getWidgetSettings, (settings) => {
    for (const { anatomy_description_fallback: fallback } of settings ?? []) {
      if (fallback) viewService.setAnatomyDescriptionFallback(fallback as NodeInfoSource);
    }
  });
  inject(Store).dispatch(new WidgetActions.GetWidgetProductSettings(`${accountId}`));
}

/** Switches count as 0 and 1. What is no number says nothing. */
function readNumber(value: WidgetUrlConfig[string]): number | null {
  // Number(null) would be 0, so null and undefined are made NaN first. True gives 1, '1.5' gives
  // 1.5, and 'abc' gives NaN and so null.
  const number = Number(value ?? NaN);
  return Number.isNaN(number) ? null : number;
}

function readScrollMode(config: WidgetUrlConfig): ScrollCaptureMode {
  // The plain switch outranks its two variants: set together with the alert, it captures nothing
  // and shows no message.
  if (config['disable-scroll']) return ScrollCaptureMode.DoNotCapture;
  return config['disable-scroll.alert'] || config['disable-scroll.overlay']
    ? ScrollCaptureMode.DoNotCaptureShowMessage
    : ScrollCaptureMode.Capture;
}

function readInteractType(config: WidgetUrlConfig): InteractType | undefined {
  const isOn = (...names: string[]) => names.some((name) => config[name] === true);
  // Earlier lines win: with both 'initial' and 'initial.hand' true, the result is Button.
  // Undefined tells the caller to keep the store's type.
  if (isOn('initial', 'initial.button')) return InteractType.Button;
  if (isOn('initial.hand', 'initial.hand-hint')) return InteractType.Hand;
  return isOn('initial.play') ? InteractType.Play : undefined;
}
