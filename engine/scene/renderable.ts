import type { DisplayObject, Geometry, MorphGeometry, Node, NodeConfig } from '../../render/types';
import { assets, type ParsedAsset } from '../assets/assets';
import { geometries } from '../assets/geometries';
import { materials } from '../assets/materials';
import { morphs } from '../assets/morphs';
import { createBoundary, isEmptyBoundary } from '../core/boundary';
import { log } from '../core/log';
import { graph } from '../renderer/graph';
import type { Boundary } from '../types';
import type { RenderableConfig } from './node-record';
import type { SceneObject } from './scene-object';

type AssetKind = 'geometry' | 'material' | 'morph';

let nextId = 0;

/**
 * One mesh of a scene object: a geometry, a material and perhaps a morph, which arrive one by one. It is drawn once it
 * has the first two. Its nodes share their state with those of the asset libraries.
 */
export class Renderable {
  /** Orders transparent meshes that nothing else tells apart. */
  readonly id = nextId++;
  readonly rootNode: Node;
  geometryId: string | null;
  materialId: string | null;
  morphId: string | null;
  geometryAttached = false;
  materialAttached = false;
  morphAttached = false;

  geometryNode: Geometry | null = null;
  materialNode: Node | null = null;
  morphNode: Node | null = null;
  reflectionNode: Node | null = null;
  lightMapNode: Node | null = null;
  textureNodes: Node[] | null = null;
  fresnelNodes: Record<string, Node> | null = null;
  drawTexture: Node | null = null;

  /** In the space of the object. */
  boundary: Boundary = createBoundary();
  /** Whether its material wants the inside to be seen. */
  private showsInside = false;
  addBlend = false;
  layer: number;

  constructor(
    readonly object: SceneObject,
    { geometryId, materialId, morphId, layer }: RenderableConfig,
  ) {
    this.rootNode = object.propertiesNode!.addNode()!;
    this.geometryId = geometryId ?? null;
    this.materialId = materialId ?? null;
    this.morphId = morphId ?? null;
    this.layer = layer ?? 0;
  }

  /** Whether its object still has it. */
  isAttached(): boolean {
    return this.object.renderables.includes(this);
  }

  isRenderable(): boolean {
    return this.geometryAttached && this.materialAttached;
  }

  getRenderObject(): DisplayObject | null {
    return this.geometryNode?.getObject() ?? null;
  }

  isTransparent(): boolean {
    return this.getRenderObject()?.isTransparent() ?? false;
  }

  /** Whether markers behind it are hidden. */
  occludesMarkers(): boolean {
    const { markerOcclusion } = this.object;
    if (markerOcclusion === 'always') return true;
    return markerOcclusion !== 'never' && !this.isTransparent();
  }

  // Assets

  attachAsset(type: AssetKind, asset: ParsedAsset & { boundary?: Boundary }): void {
    const wasRenderable = this.isRenderable();
    this[`${type}Attached`] = true;
    // A morph covers more than the shape that it starts from.
    const hasBoundary = type === 'morph' || (type === 'geometry' && !this.morphAttached);
    if (hasBoundary && !isEmptyBoundary(asset.boundary!)) this.boundary = asset.boundary!;

    if (wasRenderable) return this.compileMorph();
    if (!this.isRenderable()) return;
    this.compileMaterial();
    this.compileGeometry();
    this.compileMorph();
    // Without its material, the mesh took no room.
    this.object.geoDirty = true;
    this.object.checkRenderable();
  }

  detachGeometry(): void {
    this.detach('geometry');
  }
  detachMaterial(): void {
    this.detach('material');
  }
  detachMorph(): void {
    this.detach('morph');
  }

  private detach(type: AssetKind): void {
    for (const node of this.takeNodes(type)) node.splice();
    this.release(type);
    this.object.geoDirty = true;
  }

  /** Gives back whatever it uses. */
  releaseAssets(): void {
    this.release('geometry');
    this.release('material');
    this.release('morph');
  }

  private release(type: AssetKind): void {
    if (!this[`${type}Attached`]) return;
    this[`${type}Attached`] = false;
    assets.putAsset(this[`${type}Id`]!);
  }

  disconnectGeometry(): void {
    this.disconnect('geometry');
  }
  disconnectMaterial(): void {
    this.disconnect('material');
  }
  disconnectMorph(): void {
    this.disconnect('morph');
  }

  private disconnect(type: AssetKind): void {
    for (const node of this.takeNodes(type)) graph.disconnectNode(node);
    this[`${type}Attached`] = false;
  }

  /** Forgets the nodes of an asset and returns them. */
  private takeNodes(type: AssetKind): Node[] {
    if (type === 'geometry') {
      const nodes = [this.geometryNode];
      this.geometryNode = null;
      return nodes.filter((node) => node !== null);
    }
    if (type === 'morph') {
      const nodes = [this.morphNode];
      this.morphNode = null;
      return nodes.filter((node) => node !== null);
    }
    const nodes = [
      this.materialNode,
      ...(this.textureNodes ?? []),
      ...Object.values(this.fresnelNodes ?? {}),
      this.reflectionNode,
      this.lightMapNode,
    ];
    this.materialNode = null;
    this.textureNodes = null;
    this.fresnelNodes = null;
    this.reflectionNode = null;
    this.lightMapNode = null;
    return nodes.filter((node) => node !== null);
  }

  /** Takes a geometry that its library already holds. */
  setGeometry(geometryId: string): void {
    this.disconnectGeometry();
    this.geometryId = geometryId;
    this.geometryAttached = true;
    this.boundary = geometries.geometries[geometryId]?.boundary ?? this.boundary;
    this.compileGeometry();
  }

  setMaterial(materialId: string): void {
    this.disconnectMaterial();
    this.materialId = materialId;
    this.materialAttached = true;
    this.compileMaterial();
  }

  // Nodes

  /** It may be there already, when only the material went and came back. */
  compileGeometry(): void {
    const asset = geometries.geometries[this.geometryId!];
    if (!asset || this.geometryNode) return;
    const { type, coreId } = asset.geometry;
    this.showGeometry({ type, coreId });
  }

  /** Draws a mesh of the caller's in place of the one that its asset holds. */
  replaceGeometry(config: NodeConfig): Geometry {
    this.geometryNode?.splice();
    return this.showGeometry(config);
  }

  replaceMorph(config: NodeConfig): MorphGeometry {
    this.morphNode?.splice();
    const node = graph.insertNode(this.rootNode, config) as MorphGeometry;
    this.morphNode = node;
    return node;
  }

  private showGeometry(config: NodeConfig): Geometry {
    const node = graph.insertNode(this.rootNode, config) as Geometry;
    this.geometryNode = node;
    node.onObjectCreate = (object) => {
      object.sortTieBreaker = this.id;
      object.onTransparencyChange = () => this.updateBackfaces();
      this.updateBackfaces();
    };
    node.setBackfaces(this.backfaces);
    node.setAddBlend(this.addBlend);
    node.setLayer(this.layer);
    this.object.geoDirty = true;
    return node;
  }

  /** The nodes of an earlier time, when the geometry went and came back, make way. */
  compileMaterial(): void {
    const asset = materials.materials[this.materialId!];
    if (!asset) return;
    for (const node of this.takeNodes('material')) node.splice();
    if (asset.material) this.materialNode = this.insertShared(asset.material);
    this.applyFlags(asset.flags ?? {});
    if (asset.reflection) this.reflectionNode = this.insertShared(asset.reflection);
    if (asset.lightmap) this.lightMapNode = this.insertShared(asset.lightmap);
    if (asset.fresnels) {
      const fresnels = Object.entries(asset.fresnels);
      this.fresnelNodes = Object.fromEntries(
        fresnels.map(([name, fresnel]) => [name, this.insertShared(fresnel)]),
      );
    }
    this.object.setGlassFactor(asset.glassFactor);
    this.object.setMurkiness(asset.murkiness);
    this.compileTextures();
  }

  /** The pictures of a material may come later than it. */
  compileTextures(): void {
    const { textures } = materials.materials[this.materialId!];
    this.textureNodes = textures.map((texture) => this.insertShared(texture));
    // The mesh that was painted may have gone, and its paint goes with the next frame.
    if (this.drawTexture && this.geometryNode) this.coverWith(this.drawTexture);
  }

  /** Paint lies over all that the material brings. */
  private coverWith(paint: Node): void {
    graph.disconnectNode(paint);
    (this.morphNode ?? this.geometryNode)!.parent!.insertNode(paint);
  }

  private applyFlags(flags: MaterialFlags): void {
    const { skybox, billboard, frontface, backfaces, addBlend } = flags;
    this.object.propertiesNode!.setProperties({ skybox, billboard, frontface });
    if (skybox != null) this.object.updateEnabled();
    if (frontface) this.object.windingOrder = frontface;
    if (backfaces != null) this.setBackfaces(backfaces);
    if (addBlend != null) this.setAddBlend(addBlend);
  }

  compileMorph(): void {
    const asset = this.morphAttached && morphs.morphs[this.morphId!];
    if (!asset || this.morphNode) return;
    if (!this.fits(asset.morphGeometry)) {
      return log.error('Orvex.scene', `Morph of another mesh: ${this.morphId}`);
    }
    const { type, coreId } = asset.morphGeometry;
    // A node without a factor would take everybody back to the first shape.
    const factor = asset.morphGeometry.getFactor();
    this.morphNode = graph.insertNode(this.rootNode, { type, coreId, factor });
    this.object.geoDirty = true;
  }

  /** The GPU draws nothing of a mesh whose morph has too few vertices. */
  private fits(morph: MorphGeometry): boolean {
    const count = geometries.geometries[this.geometryId!]?.geometry.getPositions()?.length ?? 0;
    const shapes = morph.getTargets() ?? [];
    return shapes.every(({ positions }) => !positions || positions.length >= count);
  }

  attachDrawTexture(config: NodeConfig): Node {
    this.drawTexture = graph.insertNode(this.rootNode, config);
    return this.drawTexture;
  }

  /** The library keeps its node; ours has the same state. */
  private insertShared({ type, coreId }: Node): Node {
    return graph.insertNode(this.rootNode, { type, coreId });
  }

  // Drawing

  /**
   * Whether the inside is drawn: where the material wants it, but not of what is glassy, and where a solid is cut open,
   * for there it fills the cut, also once it has faded. That of glass never is.
   */
  get backfaces(): boolean {
    const object = this.getRenderObject();
    if (this.object.isCutOpen()) return !object?.isOfGlass();
    return this.showsInside && !object?.isGlassy();
  }

  setBackfaces(showsInside: boolean): void {
    this.showsInside = showsInside;
    this.updateBackfaces();
  }

  updateBackfaces(): void {
    const { geometryNode, backfaces } = this;
    if (geometryNode && geometryNode.getBackfaces() !== backfaces) {
      geometryNode.setBackfaces(backfaces);
    }
  }

  setAddBlend(addBlend: boolean): void {
    this.addBlend = addBlend;
    this.geometryNode?.setAddBlend(addBlend);
  }

  setLayer(layer: number): void {
    this.layer = layer;
    this.geometryNode?.setLayer(layer);
  }
}

/** How a material wants the objects that wear it to be drawn. */
export interface MaterialFlags {
  skybox?: boolean;
  billboard?: boolean;
  frontface?: 'ccw' | 'cw';
  backfaces?: boolean;
  addBlend?: boolean;
}
