/**
 * Where each piece of content lies in the folder that the generator fills and the server reads. Asset ids are a model,
 * "/" and a name; a request for an asset names its kind between the two.
 */
export const contentPaths = {
  /** Read over HTTP, by the same path. */
  module: (moduleId: string) => `content/modules/${moduleId}`,
  stateIndex: (model: string) => `content/states/${model}/index`,
  library: (model: string, folder: string, name: string, file: string) =>
    `content/states/${model}/${folder}/${name}/${file}`,
  materialPicture: (model: string, material: string, picture: string) =>
    `content/states/${model}/materials/${material}/${picture}`,
  /** What particle systems name as their source. */
  particlePicture: (source: string) => `content/states/${source}`,
  /** Sounds and pictures that belong to the text. The viewer knows where sounds lie, and asks by their source. */
  media: (model: string, file: string) => `content/states/${contentPaths.mediaSource(model, file)}`,
  mediaSource: (model: string, file: string) => `${model}/media/${file}`,
  shadow: (tenths: number) => `assets/images/blur/blur_${tenths}.png`,

  /** Asked for over the asset socket, by this id. */
  requestId: (model: string, kind: AssetKind, name: string) => `${model}/${kind}/${name}`,
  asset: (requestId: string) => `assets/${requestId}`,
  /** The same mesh for clients that read Draco, where there is one. */
  dracoAsset: (requestId: string) => `draco/${requestId}`,
};

export type AssetKind = 'geometry' | 'materials' | 'morphs';

/** The folder of the same content for those who read it without a server, and where it differs. */
export const LOCAL_PACKAGE = 'local/';
export const localPaths = {
  transforms: (moduleId: string) => `transforms/modules/${moduleId}.json`,
  blockIndex: (moduleId: string) => `blocks/geometry/modules/${moduleId}/index.json`,
  block: (moduleId: string, block: string) => `blocks/geometry/modules/${moduleId}/${block}`,
  asset: (assetId: string) => `assets/${assetId.replaceAll('|', '/').replaceAll(':', ';')}.qva`,
};
