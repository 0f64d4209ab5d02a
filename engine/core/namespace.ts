/** General facts about the engine, as `Orvex` shows them. */
export const namespace = {
  VERSION: readVersion('18.0.8', 'ENGINE_VERSION'),
  API_VERSION: readVersion('2.0.1', 'API_VERSION'),
  /** False on a developer's own machine. */
  deployed:
    location.protocol !== 'file:' &&
    !/^(localhost|127\.|\[::1\]|192\.168\.)/.test(location.hostname),
  locale: 'en-US',
  timer: performance,
  canvasId: 'theCanvas',
  annotationCanvasId: 'annotationCanvas',
  containerId: 'container',
  XML_HTTP_JSON_SUPPORTED: true,
  ELEMENT_REMOVE_SUPPORTED: true,
};

/** A text that the build has left its placeholder in stands for no release. */
function readVersion(text: string, placeholder: string): string {
  return text.indexOf(placeholder) > 0 ? 'qa' : text;
}
