/** What the engine's script puts on the page. */
declare const Orvex: typeof import('./orvex').Orvex;
declare const Plexora: typeof import('./orvex').Plexora;
declare const Plexora_error: typeof import('../render/plexora').Plexora_error;

/**
 * The decoder starts from bytes that the caller hands over as `wasmBinary`, and can be used only
 * once the returned promise resolves.
 */
declare module 'draco3d/draco_decoder_nodejs.js' {
  const createDecoderModule: (options: { wasmBinary: Uint8Array }) => Promise<any>;
  export default createDecoderModule;
}

declare module 'draco3d/draco_decoder.wasm' {
  const bytes: Uint8Array;
  export default bytes;
}
