/*
 * Exercises Framebuffer against real WebGL contexts from createTestCanvas rather than a mocked
 * one. Allocation is lazy, so the tests bind first and then look at the viewport, the attachments
 * or the pixels. Global stubs choose between depth textures and render buffers, and have to be set
 * before a Framebuffer is constructed because its constructor reads them. Failures are observed by
 * spying on fatalError, which is silenced meanwhile.
 */
import { library } from '../core/library';
import type { FramebufferParams } from '../types';
import { Framebuffer } from './framebuffer';
import { createTestCanvas, loseTestContext, spyOnErrors } from './test-context';

describe('framebuffer', () => {
  const { WEBGL_INFO } = library;
  afterEach(() => {
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
    library.WEBGL_INFO = WEBGL_INFO;
  });

  it('follows the size of the canvas', () => {
    const canvas = createTestCanvas(1001, 601);
    const { gl } = canvas;
    const framebuffer = new Framebuffer({ canvas, sizeRatio: 0.5 });
    const target = framebuffer.getColorTarget();
    // Nothing is allocated before the first bind, so the view has no texture to offer yet.
    expect(target.bind(0)).toBe(false);
    framebuffer.bind();
    // Half of 1001 by 601 is 500.5 by 300.5, and sizes are rounded down.
    expect([...gl.getParameter(gl.VIEWPORT)]).toEqual([0, 0, 500, 300]);
    const first = target.texture();
    framebuffer.bind();
    // An unchanged drawing buffer keeps its textures: a second bind must not allocate again.
    expect(target.texture()).toBe(first);

    // The drawing buffer grows to 2002 by 1202, so the next bind has to replace the buffers, and
    // half of it is 1001 by 601.
    canvas.setResolutionScaling(2);
    framebuffer.bind();
    expect([...gl.getParameter(gl.VIEWPORT)]).toEqual([0, 0, 1001, 601]);
    expect(gl.isTexture(first)).toBe(false);
    // The view was taken before the first allocation, yet finds the new texture, since it looks it
    // up on each call.
    expect(target.bind(0)).toBe(true);
    framebuffer.unbind();
    expect([...gl.getParameter(gl.VIEWPORT)]).toEqual([0, 0, 2002, 1202]);
    expect(() => framebuffer.clear()).toThrow('Render buffer not bound');
  });

  it.each<[string, FramebufferParams, localContentOnly?: boolean]>([
    ['nothing but depth', { colorAttachments: 0 }],
    ['no depth', { depthAttachment: false }],
    ['floats', { colorAttachments: [{ type: 'FLOAT', minFilter: 'NEAREST' }] }],
    ['a depth that is no texture', {}, true],
    ['a part of a single pixel', { sizeRatio: 0.5 }],
  ])('can have %s', (_, params, localContentOnly = false) => {
    vi.stubGlobal('localContentOnly', localContentOnly);
    const fatalError = spyOnErrors();
    const canvas = createTestCanvas(1, 1);
    const { gl } = canvas;
    library._getExtension(gl, 'WEBGL_color_buffer_float');
    const framebuffer = new Framebuffer({ ...params, canvas });
    framebuffer.bind();
    framebuffer.clear();
    expect(framebuffer.getColorTarget().bind(0)).toBe(params.colorAttachments !== 0);
    const hasDepth = params.depthAttachment !== false;
    // A depth kept in a render buffer can't be sampled, so its view reports false although the
    // depth is there.
    expect(framebuffer.getDepthTarget().bind(0)).toBe(hasDepth && !localContentOnly);
    // With fewer, surfaces that touch show through one another.
    expect(gl.getParameter(gl.DEPTH_BITS)).toBe(hasDepth ? 24 : 0);
    expect(fatalError).not.toHaveBeenCalled();
    expect(gl.getError()).toBe(gl.NO_ERROR);
  });

  it.each([false, true])('shares a depth without owning it (render buffer: %s)', (isLocal) => {
    vi.stubGlobal('localContentOnly', isLocal);
    const fatalError = spyOnErrors();
    const canvas = createTestCanvas();
    const { gl } = canvas;
    const owner = new Framebuffer({ canvas });
    // The second one is made under the opposite setting, to show that it follows its owner's kind
    // of depth and not the global.
    vi.stubGlobal('localContentOnly', !isLocal);
    const sharing = new Framebuffer({ canvas, sharedDepthBuffer: owner });
    // The owner goes first, because the other one picks up its depth target while allocating.
    owner.bind();
    sharing.bind();
    const { depthTarget } = owner.buf!;
    expect(sharing.buf!.depthTarget).toBe(depthTarget);
    sharing.destroy();
    const exists = () => (isLocal ? gl.isRenderbuffer(depthTarget) : gl.isTexture(depthTarget));
    expect(exists()).toBe(true);
    owner.destroy();
    expect(exists()).toBe(false);
    expect(fatalError).not.toHaveBeenCalled();
  });

  it('reads what was drawn at a place of the canvas', () => {
    const canvas = createTestCanvas(4, 4);
    const { gl } = canvas;
    const framebuffer = new Framebuffer({ canvas });
    framebuffer.bind();
    gl.enable(gl.SCISSOR_TEST);
    // WebGL counts rows from the bottom. In a canvas 4 high, read(1, 1) looks at row 4 - 1 = 3,
    // the one pixel that the scissor lets the clear reach, while read(1, 2) looks at row 2, which
    // still holds zeros.
    gl.scissor(1, 3, 1, 1);
    gl.clearColor(1, 0, 0, 1);
    framebuffer.clear();
    expect([...framebuffer.read(1, 1)]).toEqual([255, 0, 0, 255]);
    expect([...framebuffer.read(1, 2)]).toEqual([0, 0, 0, 0]);
  });

  it.each([
    ['FRAMEBUFFER_INCOMPLETE_MISSING_ATTACHMENT', 0x8cd7],
    ['FRAMEBUFFER_UNSUPPORTED', 0x8cdd],
    ['12345', 12345],
  ])('reports once that it is incomplete: %s', (name, status) => {
    const fatalError = spyOnErrors();
    const canvas = createTestCanvas();
    // Only the answer is faked; the framebuffer itself is made as usual. A status without a listed
    // name, such as 12345, is printed as its number.
    vi.spyOn(canvas.gl, 'checkFramebufferStatus').mockReturnValue(status);
    const framebuffer = new Framebuffer({ canvas });
    framebuffer.bind();
    // The buffers are kept despite the report, so this bind finds them current and doesn't check
    // again.
    framebuffer.bind();
    expect(fatalError.mock.calls).toEqual([[0, `Incomplete framebuffer: ${name}`]]);
  });

  it('waits for a lost context', async () => {
    const fatalError = spyOnErrors();
    const canvas = createTestCanvas();
    const { gl } = canvas;
    // One has buffers from before the loss, the other is constructed during it: both must get
    // through it without throwing.
    const early = new Framebuffer({ canvas });
    early.bind();
    const restore = loseTestContext(gl);
    const late = new Framebuffer({ canvas });
    for (const framebuffer of [early, late]) {
      framebuffer.bind();
      framebuffer.clear();
      framebuffer.unbind();
    }
    await restore();
    for (const framebuffer of [early, late]) {
      // Forgets the objects of the lost context, so that the bind below allocates afresh.
      framebuffer.webglRestored(gl);
      framebuffer.bind();
      expect(gl.checkFramebufferStatus(gl.FRAMEBUFFER)).toBe(gl.FRAMEBUFFER_COMPLETE);
      expect(framebuffer.getColorTarget().bind(0)).toBe(true);
    }
    expect(fatalError).not.toHaveBeenCalled();
  });
});
