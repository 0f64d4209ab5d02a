/*
 * Checks how the clips are listed, replaced and removed, and which events ask for them to be
 * played. Each test gets fresh audio clips, but the events are shared by all, so a listener lives
 * on until it is taken off.
 */
import { Orvex } from '../orvex';
import type { ClipEntry, Clips } from './clips';

const { events, log, media } = Orvex;

describe('clips', () => {
  let clips: Clips;
  // The entry is spread last, so a property given as undefined wipes out the default.
  const add = (libraryId: string, ...entries: Partial<ClipEntry>[]) =>
    clips.createLibrary(
      libraryId,
      entries.map((entry) => ({ type: 'mp3', src: 'a.mp3', ...entry }) as ClipEntry),
    );
  const ids = () => clips.clipsList.map(({ clipId }) => clipId);

  beforeEach(() => {
    clips = new media.Clips('audio');
    for (const level of ['error', 'warn'] as const) vi.spyOn(log, level).mockReturnValue();
  });
  afterEach(() => vi.restoreAllMocks());

  it('are listed by their beginning, and of equals the latest first', () => {
    add('m/a', { clipId: 'five', time1: 5 }, { clipId: 'none' }, { clipId: 'two', time1: 2 });
    add('m/b', { clipId: '9', time1: 3 }, { clipId: '10', time1: 3 }, { clipId: '1', time1: 3 });
    // A clip without a beginning counts as 0. The three at 3 come in reverse order of adding,
    // whereas the keys of an object would have come as 1, 9, 10.
    expect(ids()).toEqual(['none', 'two', '1', '10', '9', 'five']);
    expect(clips.getClipById('five')).toMatchObject({
      modelId: 'm',
      subasset: 'a',
      fullUrl: 'm/audio/a/a.mp3',
      description: '',
      time2: null,
      status: 'closed',
    });
    const onClips = vi.fn();
    // Subscribes after the clips were added, and still gets the current list at once.
    events.on('audio.clips', onClips);
    expect(onClips).toHaveBeenCalledWith(clips.clipsList);
  });

  it('lose their place to a later one of the same id, whose library keeps it', () => {
    // Ordinary objects inherit a property named 'constructor'. It must not pass for a clash, so
    // only 'same' is logged as an error.
    add('m/a', { clipId: 'same', src: 'old.mp3' }, { clipId: 'constructor' });
    add('m/b', { clipId: 'same', src: 'new.mp3' });
    // This library still holds the old 'same', and removing it must not take the new clip along.
    clips.destroyLibrary('m/a');
    expect(clips.clipsList.map(({ src }) => src)).toEqual(['new.mp3']);
    expect(log.error).toHaveBeenCalledOnce();
    clips.reset();
    expect(clips.clipsList).toEqual([]);
  });

  it.each(['clipId', 'type', 'src'])('need a %s', (property) => {
    add('m/a', { clipId: 'bad', [property]: undefined }, { clipId: 'good' });
    expect(ids()).toEqual(['good']);
    const tag = 'Orvex.media.audio.createLibrary';
    expect(log.error).toHaveBeenCalledWith(tag, `Clip property missing: ${property}`);
  });

  it('are played by whoever listens', () => {
    const heard: unknown[] = [];
    const listener = ({ clipId, status, time }: any) => heard.push([clipId, status ?? time]);
    // Fired before anyone listens, and heard all the same as soon as the listener is added.
    clips.close('before');
    events.on('audio.status', listener);
    events.on('audio.scrubbed', listener);
    clips.open('x', () => heard.push('opened'));
    clips.play('x');
    clips.scrub('x', 3);
    clips.pause('x');
    clips.stop('x');
    expect(heard).toEqual([
      ['before', 'closed'],
      ['x', 'open'],
      'opened',
      ['x', 'playing'],
      ['x', 3],
      ['x', 'paused'],
      ['x', 'stopped'],
    ]);
    events.off('audio.status', listener);
    events.off('audio.scrubbed', listener);
  });
});
