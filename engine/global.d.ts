declare module 'draco3d/draco_decoder_nodejs.js' {
  const createDecoderModule: (options: { wasmBinary: Uint8Array }) => Promise<any>;
  export default createDecoderModule;
}

declare module 'draco3d/draco_decoder.wasm' {
  const bytes: Uint8Array;
  export default bytes;
}
