/*
 * Checks where a logged message ends up: on the console, in the two buffers, in events for
 * embedding pages and in events for reporters. The console is silenced and the log emptied before
 * each test, because `log` is one object that the tests share. The last test goes on to
 * `Orvex.error` and `Orvex.fatalError`, whose error events carry the lines logged before them.
 */
import { Orvex, Plexora } from '../orvex';

const { events, log } = Orvex;

describe('log', () => {
  beforeEach(() => {
    for (const level of ['debug', 'info', 'warn', 'error'] as const) {
      vi.spyOn(console, level).mockReturnValue();
    }
    log.messages = [];
    log.messageBuf = [];
    log.reporters = {};
  });
  afterEach(() => {
    // One test lowers the threshold, which would otherwise let more through in the next ones.
    log.setLevel(log.LOG_WARN);
    vi.restoreAllMocks();
  });

  it('passes on what is important enough, and reports everything', () => {
    const [passed, reported] = [vi.fn(), vi.fn()];
    for (const level of ['debug', 'info', 'warn', 'error']) events.on(`_log.${level}`, passed);
    events.on('log.reporters.me', reported);
    log.reporters['log.reporters.me'] = true;
    log.log('text');
    log.debug('tag', 'text');
    log.warn('plain');
    log.error('0123456789', 'text');

    // A tag is padded to 45 characters, so one of 10 is followed by 35 spaces.
    const line = `[0123456789${' '.repeat(35)}] text`;
    expect(passed.mock.calls).toEqual([['plain'], [line]]);
    expect(log.messages).toEqual(['[WARN]\tplain', `[ERROR]\t${line}`]);
    expect(console.error).toHaveBeenCalledWith(line);
    expect(console.info).not.toHaveBeenCalled();
    const levels = log.messageBuf.map(({ level }) => level);
    expect(levels).toEqual(['info', 'debug', 'warn', 'error']);
    expect(reported.mock.calls.map(([record]) => record)).toEqual(log.messageBuf);

    // With the threshold at 0, even a debug message at level 1 passes.
    log.setLevel(log.LOG_NONE);
    log.debug('text');
    expect(console.debug).toHaveBeenCalledWith('text');
  });

  it('tells pages what an exception says, and the console also where it comes from', () => {
    const heard = vi.fn();
    events.once('_log.error', heard);
    const exception = new TypeError('no model');
    log.error(exception);
    expect(console.error).toHaveBeenCalledWith(exception);
    expect(heard).toHaveBeenCalledWith('TypeError: no model');
    expect(log.messageBuf).toEqual([{ message: 'TypeError: no model', level: 'error' }]);
  });

  it('keeps the latest lines only', () => {
    for (let n = 0; n < 201; n++) log.warn(n);
    // A line is dropped only if more than 100 are there before the next is added, so 101 remain:
    // 100 to 200.
    expect([log.messages.length, log.messages[0]]).toEqual([101, '[WARN]\t100']);
    expect(log.messageBuf).toHaveLength(201);
    // The 201 records are now over the limit of 200, so this call replaces them by the notice
    // before adding its own.
    log.info('last');
    expect(log.messageBuf).toEqual([
      {
        message: 'Logging buffer exceeded max length of 200 - messages to this point were flushed',
        level: 'warn',
      },
      { message: 'last', level: 'info' },
    ]);
  });

  it('writes and reports an error, with the lines before it', () => {
    log.warn('before');
    const reported = vi.fn();
    events.on('error', reported);
    expect(Orvex.error('message')).toBe('message');
    Orvex.fatalError('NAME', 'worse');
    const webglInfo = Plexora.WEBGL_INFO;
    const common = { type: 'ORVEX', stack: expect.stringContaining('log.spec'), webglInfo };
    // The second report's log already has the line of the first error, but neither contains its
    // own.
    expect(reported.mock.calls).toEqual([
      [{ ...common, name: 'ERROR', message: 'message', fatal: false, log: '[WARN]\tbefore' }],
      [
        {
          ...common,
          name: 'NAME',
          message: 'worse',
          fatal: true,
          log: '[WARN]\tbefore\n[ERROR]\tmessage',
        },
      ],
    ]);
    expect(console.error).toHaveBeenCalledWith('worse');
  });
});
