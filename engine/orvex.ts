/*
 * Builds the one object that pages use and then starts parts of the engine, all while the module
 * is being evaluated. `Object.assign` writes into its first argument and hands that back, so
 * `Orvex` is the `namespace` object itself, and `Orvex.renderer`, `Orvex.scene` and their like are
 * the very objects imported here. A method replaced on one of them is therefore also replaced for
 * callers that look it up there when they call. Names that occur twice are kept apart by place:
 * `reflections` and `lights` on the renderer are not the libraries under `assets`. The `load`
 * calls follow once everything has been joined.
 */
import { Plexora } from '../render/plexora';
import { assets } from './assets/assets';
import { audio, video } from './assets/clip-libraries';
import { geometries } from './assets/geometries';
import { lights as lightLibraries } from './assets/lights';
import { unpackAssets } from './assets/local-content';
import { materials } from './assets/materials';
import { morphs } from './assets/morphs';
import { reflections as reflectionLibraries } from './assets/reflections';
import { server } from './assets/server';
import { textures } from './assets/textures';
import { tweens } from './assets/tweens';
import { Component } from './core/component';
import { cookies } from './core/cookies';
import { errors } from './core/errors';
import { events } from './core/events';
import { log } from './core/log';
import { math } from './core/math';
import { mobile } from './core/mobile';
import { namespace } from './core/namespace';
import { addPlugin, plugins } from './core/plugins';
import { properties } from './core/properties';
import { request } from './core/request';
import { rpc } from './core/rpc';
import { stats } from './core/stats';
import { utils } from './core/utils';
import { workers } from './core/workers';
import { init } from './init';
import { inspection } from './inspection/inspection';
import { media } from './media/media';
import { bookmarks } from './modules/bookmarks';
import { modules } from './modules/modules';
import { draw } from './painting/draw';
import { ParticleSystem } from './particles/particle-system';
import { particles } from './particles/particles';
import { bg } from './renderer/bg';
import { camera } from './renderer/camera';
import { canvas } from './renderer/canvas';
import { clip } from './renderer/clip';
import { lightmaps, reflections } from './renderer/cubemap-switch';
import { CurvePath } from './renderer/curve-path';
import { sao } from './renderer/effects/ambient-occlusion';
import { blur } from './renderer/effects/blur';
import { dof } from './renderer/effects/depth-of-field';
import { fxaa } from './renderer/effects/fxaa';
import { gammaCorrect } from './renderer/effects/gamma-correct';
import { groundShadow } from './renderer/effects/ground-shadow';
import { radialBlur } from './renderer/effects/radial-blur';
import { Animation, CurvePathAnimation } from './renderer/flight';
import { fly } from './renderer/fly';
import { graph } from './renderer/graph';
import { lights } from './renderer/lights';
import { pick } from './renderer/pick';
import { postprocess } from './renderer/postprocess';
import { renderer } from './renderer/renderer';
import { resize } from './renderer/resize';
import { sharpness } from './renderer/sharpness';
import { colorRecipes } from './scene/color-recipes';
import { sceneGraph } from './scene/graph';
import { intersections } from './scene/intersections';
import { markers } from './scene/markers';
import { Renderable } from './scene/renderable';
import { scene } from './scene/scene';
import { SceneGroup } from './scene/scene-group';
import { SceneObject } from './scene/scene-object';
import { sets } from './scene/sets';
import { BranchTimeline } from './timeline/branch-timeline';
import { LeafTimeline } from './timeline/leaf-timeline';
import { RootTimeline } from './timeline/root-timeline';
import { timeline } from './timeline/timeline';
import { TimelineMap } from './timeline/timeline-map';
import { CameraControl } from './timeline/tweens/camera-control';
import { FresnelControl } from './timeline/tweens/fresnel-control';
import { MaterialControl } from './timeline/tweens/material-control';
import { ObjectControl } from './timeline/tweens/object-control';
import { ObjectTransformControl } from './timeline/tweens/object-transform-control';
import { ParticleComponentControl } from './timeline/tweens/particle-component-control';
import { tweenParticleLookup } from './timeline/tweens/particle-lookup';
import { ParticleSystemControl } from './timeline/tweens/particle-system-control';
import { Switch } from './timeline/tweens/switch';
import { TextureControl } from './timeline/tweens/texture-control';
import { Tween } from './timeline/tweens/tween';
import { TweenAnimation } from './timeline/tweens/tween-animation';
import { TweenAttr } from './timeline/tweens/tween-attr';

// Adds to the `effects` object that `postprocess` already holds instead of putting a new one
// there, so references to it stay good. The keys are the names under which the effects can be
// found. This runs before the `load` calls below, so the effects are in place by then.
Object.assign(postprocess.effects, { dof, blur, radialBlur, gammaCorrect, fxaa, sao });

/** The engine, as pages see it. Everything on it is live: read it, call it, replace it. */
export const Orvex = Object.assign(namespace, errors, {
  init,
  stats,
  events,
  log,
  Component,
  properties,
  rpc,
  request,
  cookies,
  mobile,
  workers,
  plugins,
  addPlugin,
  utils: Object.assign(utils, inspection),
  math: Object.assign(math, { intersections }),
  renderer: Object.assign(renderer, {
    graph,
    canvas,
    resize,
    bg,
    pick,
    draw,
    lights,
    clip,
    reflections,
    lightmaps,
    groundShadow,
    postprocess,
    camera: Object.assign(camera, {
      fly: Object.assign(fly, { Animation, CurvePathAnimation }),
      CurvePath,
    }),
  }),
  scene: Object.assign(scene, {
    Object: SceneObject,
    Group: SceneGroup,
    Renderable,
    graph: sceneGraph,
    markers,
    colorRecipes,
    sets,
  }),
  assets: Object.assign(assets, {
    server,
    geometries,
    materials,
    morphs,
    textures,
    tweens,
    reflections: reflectionLibraries,
    lights: lightLibraries,
    audio,
    video,
  }),
  unpackAssets,
  media,
  timeline: Object.assign(timeline, {
    LeafTimeline,
    BranchTimeline,
    RootTimeline,
    TimelineMap,
    Tween,
    Switch,
    TweenAttr,
    TweenAnimation,
    ObjectControl,
    ObjectTransformControl,
    MaterialControl,
    TextureControl,
    FresnelControl,
    ParticleSystemControl,
    ParticleComponentControl,
    CameraControl,
    tweenParticleLookup,
  }),
  particles: Object.assign(particles, { ParticleSystem }),
  modules,
  bookmarks,
});

/**
 * Passed on beside `Orvex`, so that importers can get both from this module. Importing either name
 * also runs the `load` calls below, and does so once, since a module is evaluated a single time.
 */
export { Plexora };

// Handlers hear of an event in this order.
stats.load();
// These are plain calls, one after another: an exception in one ends the evaluation there, and the
// later ones do not run.
log.load();
// Ahead of the canvas, the camera and the clip, so on an event that they share the renderer's
// handlers come first.
renderer.load();
canvas.load();
sharpness.load();
camera.load();
// After `camera`, the object that also carries `fly` as a property: on a shared event the camera's
// handlers run before those of the flight.
fly.load();
clip.load();
mobile.load();
server.load();
unpackAssets.load();
media.load();
// Last, so its handlers follow those registered by the calls above. A part with no line here gets
// no start from this list: `draw`, for one, waits until its `init` is called.
timeline.load();
