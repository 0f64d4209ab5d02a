import { createHash } from 'node:crypto';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';

const compress = promisify(brotliCompress);

/** Files of these kinds are compressed by themselves. */
const COMPACT = new Set(['.jpg', '.png', '.woff2']);
/** Less hardly gets smaller. */
const SMALLEST = 1000;
/** Nearly as small as can be, in a tenth of a second for the largest script. */
const PARAMS = { [constants.BROTLI_PARAM_QUALITY]: 5 };

/** Everybody gets the same files: each is compressed once. */
const compressed = new Map<string, Promise<Buffer>>();

/** The body as it travels to a client that takes it compressed, and how it is encoded. */
export async function encode(
  body: string | Buffer,
  extension: string,
  accepted = '',
): Promise<{ body: string | Buffer; encoding?: string }> {
  const isWorthIt = body.length >= SMALLEST && !COMPACT.has(extension);
  if (!isWorthIt || !/\bbr\b/.test(accepted)) return { body };
  const digest = createHash('sha1').update(body).digest('base64');
  let compact = compressed.get(digest);
  if (!compact) compressed.set(digest, (compact = compress(body, { params: PARAMS })));
  return { body: await compact, encoding: 'br' };
}
