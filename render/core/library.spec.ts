/*
 * Runs the library's public members against test scenes, with the fatal error report replaced by a
 * spy so that tests can read what was reported. Scenes, ids and listeners are module state that
 * outlives a test: the reset after each one destroys the scenes, but the id counter and the
 * listeners stay as they are.
 */
import { Plexora, Plexora_error, Plexora_events } from '../plexora';
import { createTestScene } from '../display/test-scene';

describe('library', () => {
  let fatalError: ReturnType<typeof spyOnErrors>;
  const spyOnErrors = () => vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});

  beforeEach(() => {
    fatalError = spyOnErrors();
  });
  afterEach(() => {
    vi.restoreAllMocks();
    Plexora.reset();
  });

  it('numbers scenes, and finds them until they are destroyed', () => {
    expect(Plexora.getScene()).toBeNull();
    const [first, second] = [createTestScene(), createTestScene()];
    const named = createTestScene({}, { id: 'named' });
    // This has to be the first test here that makes scenes without an id, since a reset does not
    // turn the counter back.
    expect([first.id, second.id]).toEqual([1, 2]);
    expect(Plexora.getScene()).toBe(first);
    expect(Plexora.scene('named')).toBe(named);
    first.destroy();
    // A destroyed scene can still be asked to render, which must report nothing.
    first.render();
    expect(Plexora.getScenes()).toEqual({ 2: second, named });
    expect(createTestScene().id).toBe(3);
    expect(fatalError).not.toHaveBeenCalled();

    const heard = vi.fn();
    Plexora.once('reset', heard);
    Plexora.reset();
    // The second reset finds the handler gone.
    Plexora.reset();
    expect(heard).toHaveBeenCalledOnce();
    expect(second.engine.destroyed).toBe(true);
    expect(Plexora.getScene()).toBeNull();
  });

  it('reports an id that a scene has already, and gives it to the new one', () => {
    const old = createTestScene({}, { id: 'body' });
    const scene = createTestScene({}, { id: 'body' });
    // createScene reports first, then the id map as the id is entered again; creation goes on
    // after both.
    expect(fatalError.mock.calls).toEqual([
      [5, "Scene already exists with this ID: 'body'"],
      [13, "ID clash: 'body'"],
    ]);
    expect(scene).not.toBe(old);
    // Destroying the old scene must leave its successor registered under the shared id.
    old.destroy();
    old.render();
    expect(Plexora.getScene('body')).toBe(scene);
    expect(scene.render()).toBe(true);
  });

  it('gives a free slot to the next listener', () => {
    const type = Plexora_events.NODE_CREATED;
    const calls: string[] = [];
    const [first] = ['a', 'b'].map((name) =>
      Plexora_events.addListener(type, () => calls.push(name)),
    );
    Plexora_events.removeListener(first);
    // The freed slot 0 comes before the slot of 'b', so the new listener is also called first.
    expect(Plexora_events.addListener(type, (params) => calls.push(params.name))).toBe(first);
    Plexora_events.fireEvent(type, { name: 'c' });
    expect(calls).toEqual(['c', 'b']);
  });

  it('binds to its events by name', () => {
    const handler = vi.fn();
    const handle = Plexora.on('webglcontextlost', handler)!;
    Plexora_events.fireEvent(Plexora_events.WEBGL_CONTEXT_LOST, { scene: null });
    Plexora.off(handle);
    Plexora_events.fireEvent(Plexora_events.WEBGL_CONTEXT_LOST, { scene: null });
    expect(handler.mock.calls).toEqual([[{ scene: null }]]);
    // bind knows no event of this name, so there is no handle, only a message without a code.
    expect(Plexora.bind('pick', handler)).toBeUndefined();
    const message = "Plexora.bind - this event type not supported: 'pick'";
    expect(fatalError.mock.calls).toEqual([[message]]);
  });

  it('knows extensions by their prefixed names', () => {
    createTestScene();
    expect(Plexora.WEBGL_INFO).toMatchObject({ WEBGL: true, FS_MAX_FLOAT_PRECISION: 'highp' });
    expect(Plexora.checkExtension('WEBGL_depth_texture')).toBe(true);
    const gl = document.createElement('canvas').getContext('webgl')!;
    // The list names the extension with its prefix alone, which checkExtension has to try.
    vi.spyOn(gl, 'getSupportedExtensions').mockReturnValue(['WEBKIT_WEBGL_depth_texture']);
    Plexora.WEBGL_INFO = Plexora.getWebGLInfo(gl);
    expect(Plexora.checkExtension('WEBGL_depth_texture')).toBe(true);
    expect(Plexora.checkExtension('OES_texture_float')).toBe(false);
    expect(Plexora.WEBGL_INFO.depthTexturesSupported).toBe(false);
  });

  it('copies what a record holds', () => {
    // Made anew for each call, because both functions write to their target.
    const target = (): Record<string, unknown> => ({ kept: 1, none: null });
    const source = { kept: 2, none: 3, unset: undefined };
    expect(Plexora._applyIf(source, target())).toEqual({ kept: 1, none: 3 });
    // An undefined value must leave no key behind, which toEqual alone would not show.
    expect(Object.keys(Plexora._apply(source, target()))).toEqual(['kept', 'none']);
    expect(Plexora._apply({ only: 1 }, target(), true)).toEqual({ only: 1 });
  });

  // The record with a length differs from an array in that its length is enumerable; a typed array
  // inherits its length.
  it.each([
    [null, true, false],
    [[], true, true],
    [new Float32Array(2), false, true],
    [{}, true, false],
    [{ length: 1 }, false, false],
    ['text', false, false],
  ])('tells of %j whether it is empty, and an array', (value, isEmpty, isArray) => {
    expect([Plexora._isEmpty(value), Plexora._isArray(value)]).toEqual([isEmpty, isArray]);
  });

  it('loads bytes', async () => {
    const url = URL.createObjectURL(new Blob(['abc']));
    const bytes = await new Promise<ArrayBuffer>((resolve) => Plexora._loadBinary(url, resolve));
    expect(new TextDecoder().decode(bytes)).toBe('abc');
  });

  it.each([
    [0, true],
    [200, true],
    [404, false],
  ])('takes no error page for the bytes: status %d', (status, isTaken) => {
    vi.spyOn(XMLHttpRequest.prototype, 'status', 'get').mockReturnValue(status);
    // Answers at once without a network, which works because onload is set before send.
    vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (this: XMLHttpRequest) {
      this.onload!(new ProgressEvent('load'));
    });
    const callback = vi.fn();
    Plexora._loadBinary('file.dds', callback);
    expect(callback).toHaveBeenCalledTimes(isTaken ? 1 : 0);
  });
});
