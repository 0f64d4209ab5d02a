/*
 * Ties the engine, which is the global Orvex, to the page and to the store. When Angular
 * initialises the component, start runs in its injection context, hooks up the listeners, hands
 * the engine its paths and calls its init as the last step. Binders that need the host are given
 * the component itself; bindFieldOfView, for one, finds its services with inject instead. Values
 * that the template takes from the store arrive as signals.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Injector,
  input,
  OnDestroy,
  OnInit,
  runInInjectionContext,
  signal,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import * as EngineSelectors from '../engine-bridge/engine/engine.selectors';
import { Application } from '../shell/environment/enums';
import { environment } from '../shell/environment/environment';
import { StorageKey } from '../shell/storage/storage-keys';
import { StorageService } from '../shell/storage/storage.service';
import { VisibilityLayersService } from '../story/layers/visibility-layers.service';
import { OpenedSpace } from '../tools/menu/opened-space.service';
import { LabelsComponent } from '../view/labels/labels.component';
import { initBackgroundListener } from './background';
import { bindCameraEvents } from './camera-commands';
import { bindChapterChangeEvents } from './chapter-change';
import { installDeflater } from './deflater';
import { bindEngineEvents } from './engine-events';
import { bindEnginePosition } from './engine-position';
import { bindFieldOfView } from './field-of-view';
import { CameraMotor } from './input/camera-motor';
import { bindOrvexInteractions } from './input/gestures';
import { bindKeyEvents } from './input/keyboard';
import { bindMouseEvents } from './input/mouse';
import { bindWheelEvents } from './input/wheel';
import { bindLoadProgress } from './load-progress';
import { initChapterAudio } from './narration';
import { initChangeListener } from './node-patches';
import { EngineCameraPositionComponent } from './overlays/engine-camera-position.component';
import { EngineContextmenuComponent } from './overlays/engine-contextmenu.component';
import { EngineFadeComponent } from './overlays/engine-fade.component';
import { EngineProgressComponent } from './overlays/engine-progress.component';
import { EngineScrollComponent } from './overlays/engine-scroll.component';
import { ParticleStateListener } from './particle-state-listener';
import { initPlaybackSpeedListener } from './playback-speed';
import { bindPrinting } from './printing';
import { bindToolEvents } from './tool-cursor';
import { bindXrayMode } from './xray';

/** Where the engine lives on the page. It starts the engine, once, and stands between it and the store. */
@Component({
  selector: 'app-engine',
  imports: [
    EngineCameraPositionComponent,
    EngineContextmenuComponent,
    EngineFadeComponent,
    EngineProgressComponent,
    EngineScrollComponent,
    LabelsComponent,
  ],
  providers: [CameraMotor],
  templateUrl: './engine.component.html',
  styleUrl: './engine.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EngineComponent implements OnInit, OnDestroy {
  /** Whether hands and keys move the camera. */
  readonly inputEnabled = input(true);

  readonly hostElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * View queries marked as required throw when they are read before the view has been made, so
   * field initialisers and the constructor can't use them.
   */
  readonly element = viewChild.required<ElementRef<HTMLElement>>('element');
  readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  /** What is printed in its place. */
  readonly picture = viewChild.required<ElementRef<HTMLCanvasElement>>('picture');

  /**
   * Kept for ngOnInit, which Angular calls outside an injection context.
   */
  private readonly injector = inject(Injector);
  private readonly store = inject(Store);
  private readonly visibilityLayersService = inject(VisibilityLayersService);
  private particleStateListener?: ParticleStateListener;

  /** The page shows the engine. */
  visible = false;
  /** Of the story, with two decimals. */
  readonly progress = signal('0');
  readonly cameraAnimating = signal(false);
  protected readonly isContextLost = signal(false);
  /**
   * A store signal that the template reads marks the view for a check when it changes, which is
   * what OnPush waits for.
   */
  protected readonly contextmenu = this.store.selectSignal(EngineSelectors.getContextmenu);
  protected readonly showProgressBar = this.store.selectSignal(EngineSelectors.getShowProgressBar);
  protected readonly showWatermark = this.store.selectSignal(EngineSelectors.getWatermarkEnabled);
  /**
   * Has to stand above showDebug, which reads it: field initialisers run from top to bottom, and
   * the constructor's body after them.
   */
  private readonly isForAuthors = environment.application === Application.Mezzan;
  /**
   * True in the authors' application; elsewhere whatever truthy item is stored under the key is
   * enough. Storage is only asked when the first half is false.
   */
  protected readonly showDebug =
    this.isForAuthors || !!inject(StorageService).getLocalItem(StorageKey.CameraDebug);

  constructor() {
    // Begun before ngOnInit but not awaited, so the engine's start doesn't wait for it to finish.
    if (this.isForAuthors) void installDeflater();
  }

  ngOnInit(): void {
    // The binders call inject, which throws without a context. With the component's own injector
    // they also get its DestroyRef, so what bindFieldOfView registers there is undone when this
    // component goes.
    runInInjectionContext(this.injector, () => this.start());
  }

  ngOnDestroy(): void {
    // There is no listener yet if the component is destroyed before ngOnInit has run.
    this.particleStateListener?.destroy();
  }

  /** The engine tells that it has started while it starts, so whoever listens must be there before. */
  private start(): void {
    // Made by hand and not by the injector, so ngOnDestroy has to end it.
    this.particleStateListener = new ParticleStateListener(this.store);
    bindEngineEvents(this);
    bindLoadProgress(this);
    bindFieldOfView();
    bindEnginePosition(this);
    bindPrinting(this);
    bindXrayMode();
    bindChapterChangeEvents();
    bindCameraEvents();
    bindToolEvents(this);

    bindMouseEvents(this);
    bindWheelEvents(this);
    bindKeyEvents(this);
    bindOrvexInteractions(this);

    initChangeListener();
    // The instance is dropped here; asking for it is enough to have it created.
    inject(OpenedSpace); // It listens by itself.
    this.visibilityLayersService.initObservables();
    initChapterAudio();
    initBackgroundListener(this);
    initPlaybackSpeedListener();

    // Cuts are filled instead of showing the hollow inside.
    Orvex.scene.enableSolidObjects ??= true;
    const { assetDomain, offline, root } = environment;
    Orvex.properties.set({ assetDomain, root });
    // Takes off the last character, so root has to end with a slash: '/sdk/' becomes '/sdk'.
    Orvex.workers.setPath(root.slice(0, -1));
    // Beside the page, unless the host has said where.
    if (offline) globalThis.localBaseDirectory ??= root;
    Orvex.init.init();
  }
}
