/*
 * Puts the library together when it is first imported. The flags, node classes and WebGL wrappers
 * are added to the `library` object itself, not to a copy, so modules that import `library`
 * directly share what is set on `Plexora`. After that the `load` calls run one by one, and the
 * remaining exports stand beside the object as names of their own.
 */
import { errors, Plexora_error } from './core/errors';
import * as flags from './core/flags';
import { Plexora_Map } from './core/id-map';
import { library } from './core/library';
import { Plexora_events } from './core/library-events';
import { log } from './core/log';
import { Plexora_Engine } from './core/scene-engine';
import { Plexora_ChunkFactory } from './display/chunk-factory';
import { ArrayBuffer } from './gl/array-buffer';
import { Attribute } from './gl/attribute';
import { enumMap } from './gl/enum-map';
import { Framebuffer } from './gl/framebuffer';
import { Program } from './gl/program';
import { Shader } from './gl/shader';
import { Texture2D } from './gl/texture-2d';
import { Uniform } from './gl/uniform';
import { Cubemap } from './nodes/cubemap';
import { Fresnel } from './nodes/fresnel';
import { Geometry } from './nodes/geometry';
import { GlobalCubemap } from './nodes/global-cubemap';
import { Library } from './nodes/library-node';
import { Material } from './nodes/material';
import { MorphGeometry } from './nodes/morph-geometry';
import { Node } from './nodes/node';
import { Types } from './nodes/node-types';
import { Properties } from './nodes/properties';
import { RegionMap } from './nodes/region-map';
import { Scene } from './nodes/scene';
import { shapes } from './nodes/shapes';
import { TextureMap } from './nodes/texture';
import { XForm } from './nodes/xform';

/**
 * Not exported by itself: it is reached as `Plexora._webgl`.
 */
const _webgl = {
  ArrayBuffer,
  Attribute,
  Framebuffer,
  Program,
  Shader,
  Texture2D,
  Uniform,
  enumMap,
};

/** The scene-graph library. */
export const Plexora = Object.assign(library, flags, {
  errors,
  log,
  _webgl,
  Node,
  Types,
  Scene,
  Library,
  Properties,
  Geometry,
  MorphGeometry,
  Material,
  TextureMap,
  Fresnel,
  Cubemap,
  GlobalCubemap,
  RegionMap,
  XForm,
});

// Default states are numbered in this order.
log.load();
// Moving, adding or removing a call from here on shifts the numbers of the states that come after
// it. The calls run once, as the module is evaluated, when all the imported classes already exist.
Properties.load();
Material.load();
MorphGeometry.load();
TextureMap.load();
Fresnel.load();
Cubemap.load();
RegionMap.load();
XForm.load();
Geometry.load();
Library.load();
Scene.load();
shapes.load();
Plexora_ChunkFactory.load();

/**
 * These are named exports only; this module does not set them on `Plexora`.
 */
export { Plexora_Engine, Plexora_error, Plexora_events, Plexora_Map };
export * from './core/math';
export { retryAfterBreak } from './core/retry-after-break';
export { ColorFresnel, ScalarFresnel } from './nodes/fresnel-values';
export { requestImage } from './nodes/image-loader';
